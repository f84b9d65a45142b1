import { TabQuerySubscription } from '../../base/frame/tabs/TabQuerySubscription'
import { DoneScreen } from '../../features/tasks/done/DoneScreen'

export default function DoneRoute() {
  return (
    <TabQuerySubscription>
      <DoneScreen />
    </TabQuerySubscription>
  )
}
