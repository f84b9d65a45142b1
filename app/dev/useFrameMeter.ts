import { useState } from 'react'
import { useFrameCallback, useSharedValue } from 'react-native-reanimated'
import { countFrame, type FrameReport, frameReport, INITIAL_COUNTERS } from './frameMeter'

export function useFrameMeter() {
  const [running, setRunning] = useState(false)
  const [report, setReport] = useState<FrameReport | null>(null)
  const counters = useSharedValue({ ...INITIAL_COUNTERS })

  useFrameCallback(({ timeSincePreviousFrame }) => {
    counters.modify((current) => {
      'worklet'
      countFrame(current, timeSincePreviousFrame)
      return current
    }, false)
  })

  const start = () => {
    counters.set({ ...INITIAL_COUNTERS, armed: true })
    setReport(null)
    setRunning(true)
  }
  const stop = () => {
    const measured = counters.get()
    counters.set({ ...INITIAL_COUNTERS })
    setRunning(false)
    setReport(frameReport(measured))
  }
  return { running, report, start, stop }
}
