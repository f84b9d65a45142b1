import { ACTION } from '../../wording/action'

export const CARRY_WORDING = {
  carriedAll: 'Updated from the source. Your changes were kept.',
  carriedSome: (count: number) => `Updated from the source. ${count} of your changes didn’t fit.`,
  carryFailed: 'A new reading is ready. Your changes couldn’t be moved onto it.',
  seeThem: 'See them ›',
  tryAgain: ACTION.tryAgain,
  hide: 'Hide this message',

  sheetTitle: 'Changes that didn’t fit',
  addIt: 'Add it',
  letGo: 'Let it go',
  goBack: 'Go back to the earlier reading',
  addAsNewLine: 'Add as a new line',
  cancel: 'Cancel',
  pickLine: 'Which line is this?',
  pickLineRemove: 'Which line should it be taken off?',
  versionsRow: (count: number) =>
    count === 1 ? '1 change didn’t fit ›' : `${count} changes didn’t fit ›`,
  reasons: {
    line_gone: 'Not in the new reading.',
    step_split: 'The new reading splits this into two steps.',
    unclear: 'The new reading has this differently and it wasn’t clear which line you meant.',
  },

  alreadyAnswered: 'This change was already answered. Open the recipe again.',
  changeGone: 'That change is no longer saved.',
  lineTaken: 'The new reading already has a change on that line.',
  lineGone: 'That line is not in the new reading.',
  earlierGone: 'The earlier reading is no longer saved.',
  notShown: 'The new reading is not the one shown. Open the recipe again.',
}
