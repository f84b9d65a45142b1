import type { NoteId } from '@fendles/core/ids/recordId'
import { ConversationPage } from '../../parts/chat/ConversationPage'
import { RecentConversations } from './RecentConversations'

/** One asks the library something, about one note if it is given. The answer comes on the same page. */
export function AskScreen({ about }: { about?: NoteId }) {
  return <ConversationPage threadId={null} about={about} Start={RecentConversations} />
}
