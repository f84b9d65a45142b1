import { TabQuerySubscription } from '../../frame/tabs/TabQuerySubscription'
import { AllNotesScreen } from '../../notes/list/AllNotesScreen'

export default function AllNotesRoute() {
  return (
    <TabQuerySubscription>
      <AllNotesScreen />
    </TabQuerySubscription>
  )
}
