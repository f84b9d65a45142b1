import { useLocalSearchParams } from 'expo-router'
import { DayScreen } from '../../../../../features/calendar/day/DayScreen'

export default function DayRoute() {
  const { day } = useLocalSearchParams<{ day: string }>()
  return <DayScreen routeDay={day} />
}
