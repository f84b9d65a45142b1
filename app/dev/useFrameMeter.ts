import { useState } from 'react'
import { useFrameCallback, useSharedValue } from 'react-native-reanimated'
import { countFrame, type FrameReport, frameReport, REST } from './frameMeter'

/** Measures the frames that are drawn between `start` and `stop`. */
export function useFrameMeter() {
  const [running, setRunning] = useState(false)
  const [report, setReport] = useState<FrameReport | null>(null)
  const counters = useSharedValue({ ...REST })

  useFrameCallback(({ timeSincePreviousFrame }) => {
    counters.modify((now) => {
      'worklet'
      countFrame(now, timeSincePreviousFrame)
      return now
    }, false)
  })

  const start = () => {
    counters.set({ ...REST, armed: true })
    setReport(null)
    setRunning(true)
  }
  const stop = () => {
    const measured = counters.get()
    counters.set({ ...REST })
    setRunning(false)
    setReport(frameReport(measured))
  }
  return { running, report, start, stop }
}
