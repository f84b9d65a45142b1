import { count, numberWording } from './count'
import { decision } from './decision'
import { failure } from './failure'
import { newShapeProse } from './newShapeProse'
import { progress } from './progress'
import { asLine, SEPARATOR } from './typography'

/** Texts about the Librarian's plan for a new set of fendles. */
export const newShape = {
  title: 'New fendles for your notes',
  receiptTitle: 'Your notes have new fendles',
  homeAction: 'Look it over',
  whatChanged: 'What changed',

  askSetAside: decision({
    question: 'Set this plan aside?',
    body: 'Your fendles stay as they are. The Librarian can make a new plan later.',
    confirm: 'Set aside',
  }),
  askLeaveRest: decision({
    question: 'Leave the rest as it is?',
    body: 'Changes that were already made stay.',
    confirm: 'Leave the rest',
  }),
  askPutBack: decision({
    question: 'Put everything back?',
    body: 'Your notes return to the fendles they were on. What you changed since stays.',
    confirm: 'Put back',
  }),
  startFailed: failure({ verb: 'start that', detail: 'nothing has changed' }),
  setAsideFailed: failure({ verb: 'set the plan aside', detail: 'it is still here' }),
  putBackFailed: failure({ verb: 'put everything back', detail: 'what came back stays' }),
  unfiledFailure: (n: number) => asLine(`${count(n, 'note')} without a fendle`),
  stillHolds: 'It still holds notes',

  puttingBack: (done: number, total: number) =>
    progress({ verb: 'Putting back', count: { done, total } }),
  removing: (done: number, total: number) =>
    progress({
      verb: 'Removing',
      count: { done, total },
      object: total === 1 ? 'old fendle' : 'old fendles',
    }),
  building: (done: number, total: number) =>
    progress({
      verb: 'Building',
      count: { done, total },
      object: total === 1 ? 'fendle' : 'fendles',
    }),
  moving: (done: number, total: number) =>
    progress({ verb: 'Moving', count: { done, total }, object: 'notes' }),
  movingNotes: progress({ verb: 'Moving', object: 'your notes' }),

  sectionNew: 'New fendles',
  sectionOld: 'Old fendles',
  newRowMeta: (n: number) => ['New', ...(n > 0 ? [count(n, 'note')] : [])].join(SEPARATOR),
  /** Shown on existing fendles. New ones show `newRowMeta`. */
  arriving: (n: number) => (n > 0 ? `${count(n, 'note')} ${n === 1 ? 'moves' : 'move'} here` : ''),
  arrived: (n: number) => (n > 0 ? `${count(n, 'note')} moved here` : ''),
  arrivingOnItself: (n: number) =>
    asLine(`${count(n, 'note')} ${n === 1 ? 'moves' : 'move'} onto this fendle itself`),
  moreNotes: (n: number) => asLine(`and ${numberWording(n)} more ${n === 1 ? 'note' : 'notes'}`),
  unfiledHeading: (n: number) =>
    asLine(`${count(n, 'note')} ${n === 1 ? 'fits' : 'fit'} no fendle`),
  unfiledSwitch: 'Take the notes that fit nowhere off their fendles',
  oldTitle: (touched: number, removed: number) =>
    asLine(`${count(touched, 'old fendle')}${SEPARATOR}${numberWording(removed)} removed`),
  oldTitleUnknown: 'Your old fendles',
  oldLeave: (leaving: number, total: number) =>
    asLine(`${numberWording(leaving)} of ${numberWording(total)} leave`),
  partialLine(built: number, planned: number, moved: number, removed: number): string {
    const parts = [
      `Built ${numberWording(built)} of ${count(planned, 'fendle')}`,
      `moved ${count(moved, 'note')}`,
      ...(removed > 0 ? [`removed ${count(removed, 'old fendle')}`] : []),
    ]
    return asLine(parts.join(SEPARATOR))
  },

  prose: newShapeProse,
}
