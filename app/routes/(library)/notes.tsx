import { TabQuerySubscription } from '../../base/frame/tabs/TabQuerySubscription'
import { AllNotesScreen } from '../../features/notes/list/AllNotesScreen'

export default function AllNotesRoute() {
  return (
    <TabQuerySubscription>
      <AllNotesScreen />
    </TabQuerySubscription>
  )
}
