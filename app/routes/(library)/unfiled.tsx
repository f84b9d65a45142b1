import { TabQuerySubscription } from '../../frame/tabs/TabQuerySubscription'
import { UnfiledScreen } from '../../notes/list/UnfiledScreen'

export default function UnfiledRoute() {
  return (
    <TabQuerySubscription>
      <UnfiledScreen />
    </TabQuerySubscription>
  )
}
