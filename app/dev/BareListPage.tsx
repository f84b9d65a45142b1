import { useState } from 'react'
import { Pressable, Text } from 'react-native'
import { BareList } from './BareList'

/** A button that opens a bare list, to measure how long that takes. */
export function BareListPage({ count }: { count: number }) {
  const [isOpen, setOpen] = useState(false)
  if (isOpen) return <BareList count={count} />
  return (
    <Pressable testID="open-list" onPress={() => setOpen(true)}>
      <Text>Open</Text>
    </Pressable>
  )
}
