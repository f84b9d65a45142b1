import { useLocalSearchParams } from 'expo-router'
import { InvitationScreen } from '../../../features/sharing/InvitationScreen'

export default function InvitationRoute() {
  const { shareId } = useLocalSearchParams<{ shareId: string }>()
  return <InvitationScreen key={shareId} shareId={shareId} />
}
