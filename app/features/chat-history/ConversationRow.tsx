import { conversationTimeWording } from '@fendles/core/chat/conversationTimeWording'
import type { ThreadRow } from '@fendles/core/chat/threadGroups'
import { DeleteIcon } from '@fendles/design/glyphs/icons'
import { DenseRow } from '@fendles/design/rows/DenseRow'
import { replacePage } from '../../base/frame/navigation/openPage'
import { useClient } from '../../base/library/useClient'
import { deleteConversation } from '../../parts/chat/conversations/deleteConversation'
import { RowWithActions } from '../../parts/lists/RowWithActions'

type Props = { conversation: ThreadRow; now: Date; zone: string }

export function ConversationRow({ conversation, now, zone }: Props) {
  const { id, title, timeAt } = conversation
  const client = useClient()
  const time = conversationTimeWording(timeAt, now, zone)
  const remove = {
    label: 'Delete',
    destructive: true,
    onPress: () => deleteConversation(client, id),
  }
  return (
    <RowWithActions
      id={id}
      actions={{
        label: title,
        atRight: { ...remove, actsAtOnce: true },
        menu: () => [[{ ...remove, glyph: DeleteIcon }]],
      }}
    >
      <DenseRow
        title={title}
        meta={time}
        accessibilityLabel={`${title}, ${time}`}
        // Replaces this page, so that going back from the conversation doesn't lead here again.
        onPress={() => replacePage({ pathname: '/chat/[threadId]', params: { threadId: id } })}
        testID={`conversation-${id}`}
      />
    </RowWithActions>
  )
}
