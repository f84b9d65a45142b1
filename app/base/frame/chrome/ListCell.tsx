import { useFlashListContext } from '@shopify/flash-list'
import { View, type ViewProps } from 'react-native'

/**
 * A list cell that reports its size only if its row still exists. The report comes a moment late,
 * and the list may be shorter by then, for example while the person types a search. `FlashList`
 * would then throw "index out of bounds, not enough layouts".
 */
export function ListCell({ index, onLayout, ...props }: ViewProps & { index: number }) {
  const list = useFlashListContext()
  return (
    <View
      {...props}
      onLayout={(event) => {
        if (list?.getRef()?.getLayout(index)) onLayout?.(event)
      }}
    />
  )
}
