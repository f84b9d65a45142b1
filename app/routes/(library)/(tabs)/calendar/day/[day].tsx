import { DayScreen } from '@fendles/app/features/calendar/day/DayScreen'
import { useLocalSearchParams } from 'expo-router'

export default function DayRoute() {
  const { day } = useLocalSearchParams<{ day: string }>()
  return <DayScreen routeDay={day} />
}
