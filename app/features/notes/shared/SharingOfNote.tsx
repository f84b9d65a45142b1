import { useClient } from '@fendles/app/base/library/useClient'
import { useRead } from '@fendles/app/base/library/useRead'
import { useNotePageSection } from '@fendles/app/parts/editor/sections/useNotePageSection'
import { useChangeNoteFendles } from '@fendles/app/parts/notes/filing/useChangeNoteFendles'
import { openPeople } from '@fendles/app/parts/sharing/openSharing'
import { useSharingOn } from '@fendles/app/parts/sharing/useSharing'
import { leftFendlesOfNoteRead } from '@fendles/client/reads/sharing/noteFendles'
import type { NoteId } from '@fendles/core/ids/recordId'
import { keptNotesLine } from '@fendles/core/sharing/endedSharing'
import type { SharingPerson } from '@fendles/core/sharing/people'
import { noteSharingLine } from '@fendles/core/sharing/sharingLine'

type Props = {
  noteId: NoteId
  getTitle(): string
  people: readonly SharingPerson[]
}

/** Says on the person's own note who else can see it. */
export function SharingOfNote({ noteId, getTitle, people }: Props) {
  const { userId } = useClient()
  const isOn = useSharingOn()
  const line = isOn ? noteSharingLine(people, userId) : null
  useNotePageSection(
    line && {
      section: {
        kind: 'tags',
        label: 'Sharing',
        tags: [
          {
            id: 'people',
            text: line.words,
            label: line.spokenLabel,
            tone: 'quiet',
            isButton: true,
          },
        ],
      },
      name: 'sharing',
      onPress: () => openPeople({ target: { kind: 'note', id: noteId }, name: getTitle() }),
    },
  )
  return <LeftFendleLine noteId={noteId} people={people} />
}

/** If others still see the note on a shared fendle that the person has left, offers to remove it from there. */
function LeftFendleLine({ noteId, people }: Omit<Props, 'getTitle'>) {
  const { userId } = useClient()
  const { data: leftFendles } = useRead(leftFendlesOfNoteRead(noteId))
  const leftIds = leftFendles.map(({ id }) => id)
  const changeFendles = useChangeNoteFendles(noteId, leftIds)
  const [fendle] = leftFendles
  const others = people.filter((person) => person.userId !== userId)
  const keptLine =
    fendle &&
    keptNotesLine({
      owner: fendle.ownerName,
      others: others.map((person) => person.name),
      fendle: fendle.name,
      notes: 1,
    })
  useNotePageSection(
    keptLine
      ? {
          section: {
            kind: 'actions',
            text: keptLine.words,
            buttons: keptLine.takeOffLabel ? [{ key: 'take', text: keptLine.takeOffLabel }] : [],
          },
          name: 'leftFendles',
          // Takes the note off the first of these fendles. The next one is then offered.
          onPress: () => void changeFendles(leftIds.slice(1)),
        }
      : null,
  )
  return null
}
