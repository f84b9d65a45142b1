import { TabQuerySubscription } from '../../base/frame/tabs/TabQuerySubscription'
import { ShoppingScreen } from '../../features/shopping/ShoppingScreen'

export default function ShoppingRoute() {
  return (
    <TabQuerySubscription>
      <ShoppingScreen />
    </TabQuerySubscription>
  )
}
