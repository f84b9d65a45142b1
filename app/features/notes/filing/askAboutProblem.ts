import { openPage } from '@fendles/app/base/frame/navigation/openPage'
import type { FendleMove } from '@fendles/client/reads/fendles/fendleMoves'
import { ACTION } from '@fendles/core/wording/action'
import { showActionMenu } from '@fendles/design/menus/showActionMenu'

export function askAboutRefusedNote(): void {
  const openSync = { label: 'Open Sync', run: () => openPage('/settings/sync') }
  showActionMenu([openSync], { message: NOT_SENT })
}

type Answers = { keep(): void; retry(): void; review(): void }

/** Asks what to do about a change of the note's fendles that the server refused. */
export function askAboutRefusedMove(
  move: FendleMove,
  currentFendleNames: readonly string[],
  { keep, retry, review }: Answers,
): void {
  const keepCurrent = { label: 'Keep current', run: keep }
  if (move.fendlesChangedTo === null) {
    const again = { label: ACTION.tryAgain, run: retry }
    // Errors without a code aren't written for people.
    const reason = (move.refusedCode && move.lastError) ?? 'That change did not save.'
    showActionMenu([again, keepCurrent], {
      message: `${reason} ${whereNow(currentFendleNames)}`,
    })
  } else {
    const reviewFendles = { label: 'Review fendles', run: review }
    showActionMenu([keepCurrent, reviewFendles], { message: CHANGED_ELSEWHERE })
  }
}

function whereNow(fendleNames: readonly string[]): string {
  return fendleNames.length > 0
    ? `The note is on ${fendleNames.join(', ')}.`
    : 'The note is on no fendle.'
}

const NOT_SENT =
  'A change on this phone could not be sent. Open Settings, then Sync, to retry or clear it.'
const CHANGED_ELSEWHERE = 'The fendles changed on another device, so your change was not sent.'
