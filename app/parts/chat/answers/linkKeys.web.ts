import { pressWithKeys } from '@fendles/design/motion/pressWithKeys'

export function linkKeys(open: () => void) {
  return { tabIndex: 0, onKeyDown: pressWithKeys(open) }
}
