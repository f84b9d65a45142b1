import { isAiConsentRequired } from '@fendles/app/base/api/aiConsent'
import { api } from '@fendles/app/base/api/api'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { askToDiscardEdits } from '@fendles/app/base/frame/useUnsavedEdits'
import { queryClient } from '@fendles/app/base/library/queryClient'
import { useAiConsent } from '@fendles/app/base/person/aiConsent'
import { showAiOffMessage } from '@fendles/app/base/person/aiOffMessage'
import type { NoteFile } from '@fendles/client/reads/files/noteFiles'
import type { NoteAttachment } from '@fendles/core/wire/attachments'
import { aiOff } from '@fendles/core/wording/aiOff'
import { failure } from '@fendles/core/wording/failure'
import { AppText, SheetShell } from '@fendles/design'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { SheetField } from '@fendles/design/sheets/SheetField'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { noteFilesQuery } from '../fileAddress'
import { fileText } from './fileText'
import { PdfRecipes } from './PdfRecipes'

/** The server's details of a file. Undefined while they load, and for other people's files. */
export function useStoredFile({
  id,
  noteId,
  isTheirs,
}: Pick<NoteFile, 'id' | 'noteId'> & { isTheirs?: number }): NoteAttachment | undefined {
  // Always ask the server again, because it may have extracted the text since the last request.
  const { data } = useQuery({ ...noteFilesQuery(noteId), staleTime: 0, enabled: !isTheirs })
  return data?.attachments.find((stored) => stored.id === id)
}

type Props = { stored: NoteAttachment; visible: boolean; onClose(): void }

export function FileTextSheet({ stored, visible, onClose }: Props) {
  const [typed, setTyped] = useState<string | null>(null)
  const { words } = fileText(stored, false)
  const close = () => {
    setTyped(null)
    onClose()
  }
  const leave = () => {
    if (typed === null || typed === words) close()
    else askToDiscardEdits(close)
  }
  return (
    // Can't be dismissed by swiping while the text is being edited.
    <AppSheet visible={visible} onClose={leave} draggable={typed === null}>
      <FileTextEditor
        stored={stored}
        typed={typed}
        onType={setTyped}
        // Only leaves edit mode if nothing was typed while saving.
        onSaved={(saved) => setTyped((current) => (current === saved ? null : current))}
      />
    </AppSheet>
  )
}

type EditorProps = Pick<Props, 'stored'> & {
  /** Null unless the person is editing. */
  typed: string | null
  onType(typed: string): void
  onSaved(typed: string | null): void
}

function FileTextEditor({ stored, typed, onType, onSaved }: EditorProps) {
  const { id, itemId: noteId } = stored
  const { secondary } = useTheme().color
  const { heading, notice, text, words, action } = fileText(stored, useAiConsent() === 'off')

  async function change(ask: () => Promise<unknown>, verb: string): Promise<void> {
    try {
      await ask()
      await queryClient.invalidateQueries(noteFilesQuery(noteId))
      onSaved(typed)
    } catch (error) {
      if (isAiConsentRequired(error)) showAiOffMessage(aiOff.needs('Reading attachments'))
      else showMessage({ kind: 'failure', text: failure({ verb, object: 'that text' }) })
    }
  }
  if (typed !== null) {
    const save = () => change(() => api.saveFileText({ noteId, id, extractedText: typed }), 'save')
    return (
      <SheetShell
        variant="editor"
        title="Edit text"
        buttons={[{ label: 'Save', onPress: () => void save() }]}
      >
        <TextField first={typed} onType={onType} />
      </SheetShell>
    )
  }
  const readAgain = () => change(() => api.readFileAgain({ noteId, id }), 'read')
  const buttons = {
    edit: { label: 'Edit text', onPress: () => onType(words) },
    'read again': { label: 'Try reading again', onPress: () => void readAgain() },
  }
  return (
    <SheetShell
      variant="editor"
      title={heading}
      buttons={action ? [buttons[action]] : []}
      testID="file-words"
    >
      <PdfRecipes stored={stored} />
      {notice && (
        <AppText type="footnote" color={secondary} style={styles.text}>
          {notice}
        </AppText>
      )}
      <AppText type="callout" selectable style={styles.text}>
        {text}
      </AppText>
    </SheetShell>
  )
}

/**
 * Keeps its own state: the sheet renders slightly later than its parent, so a controlled field could lose characters.
 */
function TextField({ first, onType }: { first: string; onType(typed: string): void }) {
  const [text, setText] = useState(first)
  const type = (typed: string) => {
    setText(typed)
    onType(typed)
  }
  return <SheetField label="Text" value={text} onChangeText={type} multiline autoFocus />
}

const styles = StyleSheet.create({
  text: { paddingHorizontal: layout.gutter, paddingVertical: space.s3 },
})
