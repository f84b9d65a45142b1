import { TabQuerySubscription } from '@fendles/app/base/frame/tabs/TabQuerySubscription'
import { ConversationPage } from '@fendles/app/parts/chat/ConversationPage'
import { useLocalSearchParams } from 'expo-router'

export default function ConversationRoute() {
  const { threadId } = useLocalSearchParams<{ threadId: string }>()
  return (
    <TabQuerySubscription>
      <ConversationPage key={threadId} threadId={threadId} />
    </TabQuerySubscription>
  )
}
