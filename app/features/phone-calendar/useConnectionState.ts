import {
  useCalendarPermission,
  useIsReader,
  usePhoneConnection,
  useReadingState,
} from '../../parts/phone-calendar/phoneCalendarState'
import { type ConnectionState, connectionState } from './connectionState'

export function useConnectionState(): ConnectionState {
  return connectionState({
    connection: usePhoneConnection(),
    isReader: useIsReader(),
    permission: useCalendarPermission(),
    reading: useReadingState(),
  })
}
