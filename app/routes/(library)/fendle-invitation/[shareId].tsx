import { InvitationScreen } from '@fendles/app/features/sharing/InvitationScreen'
import { useLocalSearchParams } from 'expo-router'

export default function FendleInvitationRoute() {
  const { shareId } = useLocalSearchParams<{ shareId: string }>()
  return <InvitationScreen key={shareId} shareId={shareId} />
}
