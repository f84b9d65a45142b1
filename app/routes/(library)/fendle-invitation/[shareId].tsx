import { useLocalSearchParams } from 'expo-router'
import { InvitationScreen } from '../../../features/sharing/InvitationScreen'

export default function FendleInvitationRoute() {
  const { shareId } = useLocalSearchParams<{ shareId: string }>()
  return <InvitationScreen key={shareId} shareId={shareId} />
}
