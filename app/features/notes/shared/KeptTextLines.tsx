import { useNotePageSection } from '@fendles/app/parts/editor/sections/useNotePageSection'
import { KEPT_TEXT_ACTIONS, keptInNoteLine } from '@fendles/app/parts/notes/kept/keptTextWording'
import { useKeptTexts } from '@fendles/app/parts/notes/kept/useKeptTexts'
import type { KeptText } from '@fendles/client/note-text/keptText'
import type { NoteId } from '@fendles/core/ids/recordId'

/** Text that the person typed but can no longer add to this note. */
export function KeptTextLines({ noteId }: { noteId: NoteId }) {
  const { texts, keep, discard } = useKeptTexts(noteId)
  return texts.map((text) => (
    <KeptTextLine
      key={text.name}
      text={text}
      onKeep={() => keep(text)}
      onDiscard={() => discard(text)}
    />
  ))
}

type LineProps = { text: KeptText; onKeep(): void; onDiscard(): void }

function KeptTextLine({ text, onKeep, onDiscard }: LineProps) {
  useNotePageSection({
    section: {
      kind: 'actions',
      text: keptInNoteLine(text),
      buttons: [
        { key: 'keep', text: KEPT_TEXT_ACTIONS.keep },
        { key: 'discard', text: KEPT_TEXT_ACTIONS.discard },
      ],
    },
    name: 'keptText',
    onPress: (key) => (key === 'keep' ? onKeep() : onDiscard()),
  })
  return null
}
