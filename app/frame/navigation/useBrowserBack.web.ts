import { useEffect, useEffectEvent } from 'react'

/** Has the browser's Back button do what a phone's does, in place of leaving the screen below. */
export function useBrowserBack({ enabled, onBack }: { enabled: boolean; onBack(): void }): void {
  const answer = useEffectEvent(onBack)
  useEffect(() => {
    if (!enabled) return
    const stay = (event: PopStateEvent) => {
      // The router mustn't hear of the way back, nor of the one to where we were.
      event.stopImmediatePropagation()
      const returned = (back: PopStateEvent) => back.stopImmediatePropagation()
      window.addEventListener('popstate', returned, { capture: true, once: true })
      history.forward()
      answer()
    }
    window.addEventListener('popstate', stay, { capture: true, once: true })
    return () => window.removeEventListener('popstate', stay, { capture: true })
  }, [enabled])
}
