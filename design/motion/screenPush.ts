import { duration } from './motion'

export function screenPush(reduced: boolean) {
  if (reduced) return { animation: 'fade', animationDuration: duration.fadeIn } as const
  return { animation: 'ios_from_right' } as const
}
