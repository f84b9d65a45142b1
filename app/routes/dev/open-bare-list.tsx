import { useLocalSearchParams } from 'expo-router'
import { BareListPage } from '../../dev/BareListPage'

export default function BareListRoute() {
  const { count } = useLocalSearchParams<{ count: string }>()
  return <BareListPage count={Number(count)} />
}
