import { openFendle } from '@fendles/app/base/frame/navigation/openFendle'
import { useNotePageSection } from '@fendles/app/parts/editor/sections/useNotePageSection'
import { useFendles } from '@fendles/app/parts/fendles/fendleReads'
import { useFendleMark } from '@fendles/app/parts/fendles/useFendleMark'
import type { SharedNote } from '@fendles/client/reads/sharing/whoseNote'
import { memberLine } from '@fendles/core/sharing/sharedNoteWording'

type Props = {
  note: SharedNote
  /** The person could edit the note until just now. */
  isReadOnlyNow: boolean
  onPress(): void
}

const PEOPLE = 'people'

/** A line above another person's note: who owns it, whether it can be edited, and the fendles it is on. */
export function MemberLine({ note, isReadOnlyNow, onPress }: Props) {
  const { ownerName, role, sharedFendles, ownFendles } = note
  const line = memberLine({ ownerName, role, isReadOnlyNow })
  const fendles = useFendles([...sharedFendles, ...ownFendles].map(({ id }) => id))
  const markOf = useFendleMark()
  useNotePageSection({
    section: {
      kind: 'tags',
      label: 'Sharing',
      tags: [
        { id: PEOPLE, text: line, label: line, tone: 'quiet', isButton: true },
        ...fendles.map(({ id, name }) => ({
          id,
          text: name,
          label: `On ${name}`,
          color: markOf(id) ?? undefined,
          isButton: true,
        })),
      ],
    },
    name: 'sharing',
    onPress: (id) => (id === PEOPLE ? onPress() : openFendle(id)),
  })
  return null
}
