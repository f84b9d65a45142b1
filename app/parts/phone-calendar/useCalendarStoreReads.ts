import { requestCalendarRead } from '@fendles/client/phone-calendar/requestCalendarRead'
import { useEffect } from 'react'
import { afterSlide } from '../../base/frame/navigation/slides'
import { useAppIsActive } from '../../base/platform/background/useAppIsActive'
import { useIsReader, usePhoneConnection, useWaitsForPhone } from './phoneCalendarState'
import { registerShownDays } from './shownDays'

const INTERVAL_MS = 300_000
/** Waits until the person stops scrolling. */
const REST_MS = 400

type Shown = {
  focused: boolean
  /** The first and last day of the shown month, or the shown day twice. */
  days: readonly [string, string]
}

/** Keeps the events on a calendar screen up to date with the phone's calendar. */
export function useCalendarStoreReads({ focused, days: [firstDay, lastDay] }: Shown): void {
  const connection = usePhoneConnection()
  const isConnected = connection != null && connection.status !== 'disconnected'
  const isActive = useAppIsActive()
  const isReader = useIsReader()
  const mayRead = isActive && isReader === true && isConnected
  const waitsForPhone = useWaitsForPhone()
  // Events are imported by half-year, and the shown one may still be missing.
  const isUnread = mayRead && (waitsForPhone(firstDay) || waitsForPhone(lastDay))

  useEffect(() => registerShownDays([firstDay, lastDay]), [firstDay, lastDay])

  useEffect(() => {
    if (!mayRead || !focused) return
    return afterSlide(() => void requestCalendarRead('front'))
  }, [mayRead, focused])

  useEffect(() => {
    if (!mayRead) return
    const timer = setInterval(() => void requestCalendarRead('timer'), INTERVAL_MS)
    return () => clearInterval(timer)
  }, [mayRead])

  // biome-ignore lint/correctness/useExhaustiveDependencies: reads again for other days.
  useEffect(() => {
    if (!isUnread) return
    let callOff = () => {}
    const timer = setTimeout(() => {
      callOff = afterSlide(() => void requestCalendarRead('chunk'))
    }, REST_MS)
    return () => {
      clearTimeout(timer)
      callOff()
    }
  }, [isUnread, firstDay, lastDay])
}
