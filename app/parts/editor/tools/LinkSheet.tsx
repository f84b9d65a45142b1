import type { NoteId } from '@fendles/core/ids/recordId'
import { noteAddress, noteIdOfAddress } from '@fendles/core/links/noteLinks'
import { AppText, Row, SheetShell } from '@fendles/design'
import { isUsingKeyboard } from '@fendles/design/keyboard/isUsingKeyboard'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { SheetField } from '@fendles/design/sheets/SheetField'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { typedAddress } from './typedAddress'
import { useNotesToLink } from './useNotesToLink'
import type { NoteToolsState } from './useNoteTools'

type Props = Pick<NoteToolsState, 'link'> & {
  /** Null if the note isn't saved yet. */
  noteId: NoteId | null
}

export function LinkSheet({ link, noteId }: Props) {
  return (
    <AppSheet visible={link.isOpen} onClose={link.close} onDismissed={link.onDismissed}>
      <LinkForm
        noteId={noteId}
        href={link.href}
        earlyLetters={link.earlyLetters}
        onSave={link.save}
        onFollow={link.follow}
      />
    </AppSheet>
  )
}

const MAX_NOTES = 6

type FormProps = Pick<Props, 'noteId'> & {
  /** Null unless all of the selected text has the same link. */
  href: string | null
  earlyLetters: string
  /** Called with '' to remove the link. `words` is the title of a linked note. */
  onSave(href: string, words?: string): void
  onFollow(): void
}

function LinkForm({ noteId, href, earlyLetters, onSave, onFollow }: FormProps) {
  const { danger } = useTheme().color
  const linkedNote = href === null ? null : noteIdOfAddress(href)
  const [oldAddress] = useState(linkedNote === null ? (href ?? '') : '')
  const [typed, setTyped] = useState(oldAddress)
  const [added, setAdded] = useState('')
  if (added !== earlyLetters) {
    // The first letters typed in the field itself may have arrived sooner.
    const end = oldAddress.length + added.length
    setTyped(typed.slice(0, end) + earlyLetters.slice(added.length) + typed.slice(end))
    setAdded(earlyLetters)
  }
  const [isRefused, setRefused] = useState(false)
  const [namesKey] = useState(isUsingKeyboard)
  const isSearch = typed.trim() !== '' && typed !== href
  const { data: found = [] } = useNotesToLink(typed, { isOff: !isSearch })
  const notes = isSearch ? found.filter(({ id }) => id !== noteId).slice(0, MAX_NOTES) : []

  function save(): void {
    const address = typedAddress(typed)
    if (address === null) setRefused(true)
    else onSave(address)
  }
  return (
    <SheetShell
      variant="editor"
      title={href === null ? 'Add link' : 'Edit link'}
      buttons={[{ label: 'Save', enabled: typed.trim() !== '', onPress: save }]}
      testID="link-sheet"
    >
      <SheetField
        label="Address or note"
        value={typed}
        onChangeText={(text) => {
          setTyped(text)
          setRefused(false)
        }}
        placeholder="example.com, or words from a note"
        autoFocus
        autoCapitalize="none"
        autoCorrect={false}
        inputMode="url"
        returnKeyType="done"
        // Enter can be refused, and the person then goes on typing.
        submitBehavior="submit"
        onSubmitEditing={save}
      />
      {isRefused && (
        <AppText type="footnote" color={danger} role="alert" style={styles.refusal}>
          Choose a note, or type the address of a web page, an email address or a phone number.
        </AppText>
      )}
      {notes.map((note, index) => (
        <Row
          key={note.id}
          title={note.title}
          fact={note.fendleName}
          onPress={() => onSave(noteAddress(note.id), note.title)}
          dense
          last={index === notes.length - 1}
        />
      ))}
      {href !== null && (
        <>
          <Row title="Open link" trailing={namesKey ? 'Alt+Enter' : undefined} onPress={onFollow} />
          <Row title="Remove link" titleColor={danger} onPress={() => onSave('')} last />
        </>
      )}
    </SheetShell>
  )
}

const styles = StyleSheet.create({
  refusal: { paddingHorizontal: layout.gutter, paddingTop: space.s2 },
})
