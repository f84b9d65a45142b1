import type { NoteId } from '@fendles/core/ids/recordId'
import { describePresence } from '@fendles/core/sharing/describePresence'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { space } from '@fendles/design/tokens'
import { useSyncExternalStore } from 'react'
import { StyleSheet } from 'react-native'
import { useClient } from '../../base/library/useClient'
import { FaceStack } from './FaceStack'
import { openPeople, type PresenceNow } from './openSharing'
import { useSharingOn } from './useSharing'
import { useTargetPeople } from './useTargetPeople'

type Props = {
  noteId: NoteId
  getTitle(): string
  presence: PresenceNow
}

/** Other people who have the note open. */
export function PeopleHere({ noteId, getTitle, presence }: Props) {
  const { userId: me } = useClient()
  const isOn = useSharingOn()
  const target = { kind: 'note', id: noteId } as const
  const { data: people } = useTargetPeople(target)
  const present = useSyncExternalStore(presence.subscribe, presence.get)
  const others = isOn ? describePresence(present, { people, me }) : null
  if (!others) return null
  const typing = others.shown.filter(({ isTyping }) => isTyping)
  return (
    <PlainPressable
      target="glyph"
      aria-label={others.spokenLabel}
      onPress={() => openPeople({ target, name: getTitle(), presence })}
      style={styles.faces}
    >
      <FaceStack
        people={others.shown.map(({ person }) => person)}
        spokenLabel={others.spokenLabel}
        ringed={new Set(typing.map(({ person }) => person.id))}
        more={others.more}
        testID="people-here"
      />
    </PlainPressable>
  )
}

const styles = StyleSheet.create({ faces: { marginRight: space.s3 } })
