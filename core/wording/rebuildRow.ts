import { count, numberWording } from './count'
import { asLine } from './typography'

/** The texts of the row that starts planning a new set of fendles and shows how far the plan is. */
export const rebuildRow = {
  working: 'Working on it',
  phaseReading: 'Reading your notes',
  phaseLooking: 'Looking for what belongs together',
  phasePlanning: 'Planning the fendles',
  phaseWriting: 'Writing up the plan',
  phaseFinishing: 'Finishing the plan',
  fendleChanges: (n: number) => asLine(`${count(n, 'fendle')} done`),
  comparing: (done: number, total: number) =>
    asLine(`Comparing notes, ${numberWording(done)} of ${numberWording(total)}`),
  quietSkipped: (n: number) => asLine(`Nothing to change, but ${count(n, 'check')} did not run`),
  rateLimited: 'That was a lot at once. Try again later',
  rateLimitedUntil: (when: string) => asLine(`That was a lot at once. Try again ${when}`),
}
