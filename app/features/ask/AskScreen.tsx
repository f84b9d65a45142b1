import type { NoteId } from '@fendles/core/ids/recordId'
import { ConversationPage } from '../../parts/chat/ConversationPage'
import { RecentConversations } from './RecentConversations'

export function AskScreen({ about }: { about?: NoteId }) {
  return <ConversationPage threadId={null} about={about} Start={RecentConversations} />
}
