import type { NoteId } from '@fendles/core/ids/recordId'
import { ConversationPage } from '../../parts/chat/ConversationPage'
import { RecentConversations } from './RecentConversations'

/**
 * Lets the person ask a question about the library, or about one note if `about` is given. The answer appears on the
 * same page.
 */
export function AskScreen({ about }: { about?: NoteId }) {
  return <ConversationPage threadId={null} about={about} Start={RecentConversations} />
}
