import { TabQuerySubscription } from '../../frame/tabs/TabQuerySubscription'
import { DoneScreen } from '../../tasks/done/DoneScreen'

export default function DoneRoute() {
  return (
    <TabQuerySubscription>
      <DoneScreen />
    </TabQuerySubscription>
  )
}
