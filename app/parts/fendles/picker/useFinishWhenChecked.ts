import { useEffect, useEffectEvent, useState } from 'react'

/**
 * Waits with `finish` until it's known who else will see the notes (`access`, undefined while checking). If somebody
 * will, the picker then says so, and the person has to confirm again.
 */
export function useFinishWhenChecked(access: string | null | undefined, finish: () => void) {
  const [isWaiting, setWaiting] = useState(false)
  const isChecked = access !== undefined
  const endWaiting = useEffectEvent(() => {
    setWaiting(false)
    if (access === null) finish()
  })
  useEffect(() => {
    if (isWaiting && isChecked) endWaiting()
  }, [isWaiting, isChecked])
  return { isWaiting, finish: () => (isChecked ? finish() : setWaiting(true)) }
}
