import { Asset } from 'expo-asset'

let sound: HTMLAudioElement | null = null
let isRinging = false

/** If the browser refuses the sound, rings at the next touch, unless the alarm has been answered by then. */
export async function ring(): Promise<void> {
  sound ??= new Audio(Asset.fromModule(require('../../../assets/timer.wav')).uri)
  sound.currentTime = 0
  isRinging = true
  while (isRinging) {
    try {
      return await sound.play()
    } catch {
      await nextTouch()
    }
  }
}

export function stopRinging(): void {
  isRinging = false
  sound?.pause()
}

/**
 * Browsers refuse sounds until somebody has touched the page or pressed a key since it was loaded. Returns a promise for
 * that moment, or null if sounds can already be played.
 */
export function firstTouch(): Promise<unknown> | null {
  // Older browsers don't have `userActivation`.
  return navigator.userActivation?.hasBeenActive === false ? nextTouch() : null
}

function nextTouch(): Promise<unknown> {
  // Captured, because the events of buttons don't bubble. If the button answers the alarm, `stopRinging` follows at once.
  const options = { once: true, capture: true }
  const touches = ['click', 'keydown'].map(
    (event) => new Promise((resolve) => addEventListener(event, resolve, options)),
  )
  return Promise.race(touches)
}
