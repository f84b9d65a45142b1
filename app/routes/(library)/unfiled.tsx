import { TabQuerySubscription } from '../../base/frame/tabs/TabQuerySubscription'
import { UnfiledScreen } from '../../features/notes/list/UnfiledScreen'

export default function UnfiledRoute() {
  return (
    <TabQuerySubscription>
      <UnfiledScreen />
    </TabQuerySubscription>
  )
}
