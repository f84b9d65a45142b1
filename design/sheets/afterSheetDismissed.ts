import { duration } from '../motion/motion'

/** Runs `run` when a sheet or menu that closes now has gone, so that the next one can open. */
export function afterSheetDismissed(run: () => void): void {
  setTimeout(run, duration.transitionMax)
}
