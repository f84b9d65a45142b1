import { useEffect, useState } from 'react'
import { AppState } from 'react-native'

/** When the component was first shown, or when the person last returned to the app after at least `awayMs`. */
export function useLastReturn({ awayMs = 0 } = {}): Date {
  const [backSince, setBackSince] = useState(() => new Date())
  useEffect(() => {
    let leftAt: number | null = null
    const subscription = AppState.addEventListener('change', (state) => {
      // Not "inactive", which phones also report while a notification covers the app.
      if (state === 'background') leftAt = Date.now()
      if (state !== 'active' || leftAt === null) return
      if (Date.now() - leftAt >= awayMs) setBackSince(new Date())
      leftAt = null
    })
    return () => subscription.remove()
  }, [awayMs])
  return backSince
}
