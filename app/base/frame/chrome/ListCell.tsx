import { useFlashListContext } from '@shopify/flash-list'
import { View, type ViewProps } from 'react-native'

/**
 * The size of a cell is reported a moment late, and by then the list may be shorter, for example while the person types
 * a search. The list would then throw "index out of bounds, not enough layouts", so this ignores reports about rows
 * that are gone.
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
