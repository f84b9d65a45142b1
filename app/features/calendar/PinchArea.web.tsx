import { useEffect, useEffectEvent, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import type { Pinch, PinchAreaProps } from './PinchArea'

export type { Pinch }

/** Browsers don't report the end of a wheel gesture, so it counts as ended after this time without a wheel event. */
const WHEEL_END_DELAY_MS = 150
/** Scrolling the wheel by this many points makes everything about three times as large. */
const WHEEL_POINTS_PER_ZOOM = 200

/**
 * Uses touch events, because the gesture library would lose the touches to the browser, which starts to scroll or
 * zoom the page as soon as the fingers move.
 */
export function PinchArea({ pinch, style, testID, children }: PinchAreaProps) {
  const area = useRef<HTMLElement>(null)
  const begin = useEffectEvent(pinch.onBegin)
  const change = useEffectEvent(pinch.onChange)
  const end = useEffectEvent(pinch.onEnd)
  useEffect(() => {
    const element = area.current
    if (element === null) return
    const handlers = { begin, change, end }
    const stops = [followFingers(element, handlers), followWheel(element, handlers)]
    return () => {
      for (const stop of stops) stop()
    }
  }, [])
  return (
    <View ref={area as never} testID={testID} style={[styles.area, style]}>
      {children}
    </View>
  )
}

type PinchHandlers = {
  begin: Pinch['onBegin']
  change: Pinch['onChange']
  end: Pinch['onEnd']
}

function followFingers(element: HTMLElement, { begin, change, end }: PinchHandlers): () => void {
  let startDistance: number | null = null
  let last = { scale: 1, at: 0, speed: 0 }
  const move = (event: TouchEvent) => {
    const [first, second] = event.touches
    if (!first || !second) return
    event.preventDefault()
    const distance = Math.hypot(first.clientX - second.clientX, first.clientY - second.clientY)
    const y = (first.clientY + second.clientY) / 2 - element.getBoundingClientRect().top
    if (startDistance === null) {
      startDistance = Math.max(1, distance)
      last = { scale: 1, at: event.timeStamp, speed: 0 }
      begin(y)
      return
    }
    const scale = distance / startDistance
    const seconds = (event.timeStamp - last.at) / 1000
    const speed = seconds > 0 ? (scale - last.scale) / seconds : last.speed
    last = { scale, at: event.timeStamp, speed }
    change(scale, y)
  }
  const lift = (event: TouchEvent) => {
    if (startDistance === null || event.touches.length > 1) return
    startDistance = null
    end(event.type === 'touchend' ? last.speed : 0)
  }
  element.addEventListener('touchmove', move, { passive: false })
  element.addEventListener('touchend', lift)
  element.addEventListener('touchcancel', lift)
  return () => {
    element.removeEventListener('touchmove', move)
    element.removeEventListener('touchend', lift)
    element.removeEventListener('touchcancel', lift)
  }
}

/** Most browsers report pinching on a touchpad as wheel events with Control held. */
function followWheel(element: HTMLElement, { begin, change, end }: PinchHandlers): () => void {
  let totalDelta: number | null = null
  let endTimer: ReturnType<typeof setTimeout> | undefined
  const finish = () => {
    totalDelta = null
    end(0)
  }
  const zoomWithWheel = (event: WheelEvent) => {
    if (!event.ctrlKey && !event.metaKey) return
    event.preventDefault()
    const y = event.clientY - element.getBoundingClientRect().top
    if (totalDelta === null) begin(y)
    totalDelta = (totalDelta ?? 0) - event.deltaY
    change(Math.exp(totalDelta / WHEEL_POINTS_PER_ZOOM), y)
    clearTimeout(endTimer)
    endTimer = setTimeout(finish, WHEEL_END_DELAY_MS)
  }
  element.addEventListener('wheel', zoomWithWheel, { passive: false })
  return () => {
    clearTimeout(endTimer)
    element.removeEventListener('wheel', zoomWithWheel)
  }
}

const styles = StyleSheet.create({ area: { flex: 1 } })
