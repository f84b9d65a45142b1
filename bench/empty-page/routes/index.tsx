import { Text } from 'react-native'

export default function EmptyPage() {
  return <Text testID="ready">Ready</Text>
}
