import { SheetShell } from '@fendles/design'
import { SortRow } from '@fendles/design/pickers/SortRow'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { View } from 'react-native'

type Props<Order extends string> = {
  visible: boolean
  orders: readonly Order[]
  labels: Readonly<Record<Order, string>>
  current: Order
  onSelect(order: Order): void
  onClose(): void
  testID: string
}

/** For lists without a `ListTable`, whose sort orders have no direction. */
export function OrderSheet<Order extends string>(props: Props<Order>) {
  const { visible, orders, labels, current, onSelect, onClose, testID } = props
  return (
    <AppSheet visible={visible} onClose={onClose} hideHandle>
      <SheetShell title="Sort by" onClose={onClose} testID={testID}>
        <View role="radiogroup" aria-label="Sort by">
          {orders.map((order) => (
            <SortRow
              key={order}
              label={labels[order]}
              selected={order === current}
              isLast={order === orders.at(-1)}
              onPress={() => {
                onSelect(order)
                onClose()
              }}
            />
          ))}
        </View>
      </SheetShell>
    </AppSheet>
  )
}
