import { useLocalSearchParams } from 'expo-router'
import { CatchUpScreen } from '../../features/catch-up/CatchUpScreen'
import { parseCatchUpKind } from '../../features/catch-up/cardKinds'

export default function CatchUpRoute() {
  const { kind } = useLocalSearchParams<{ kind?: string }>()
  return <CatchUpScreen firstKind={parseCatchUpKind(kind)} />
}
