import type { FendleMove } from '@fendles/client/reads/fendleMoves'
import { ACTION } from '@fendles/core/wording/action'
import { showChoiceMenu } from '@fendles/design/menus/showChoiceMenu'
import { router } from 'expo-router'

export function askAboutUnsentNote(): void {
  ask(NOT_SENT, [{ label: 'Open Sync', run: () => router.push('/settings/sync') }])
}

type Answers = { keep(): void; retry(): void; review(): void }

/** The server didn't take a change of the note's fendles. */
export function askAboutRefusedMove(move: FendleMove, { keep, retry, review }: Answers): void {
  const keepCurrent = { label: 'Keep current', run: keep }
  if (move.fendlesChangedTo === null) {
    ask('That change did not save.', [{ label: ACTION.tryAgain, run: retry }, keepCurrent])
  } else {
    ask(CHANGED_ELSEWHERE, [keepCurrent, { label: 'Review fendles', run: review }])
  }
}

const NOT_SENT =
  'A change on this phone could not be sent. Open Settings, then Sync, to retry or clear it.'
const CHANGED_ELSEWHERE = 'The fendles changed on another device, so your change was not sent.'

function ask(message: string, choices: { label: string; run(): void }[]): void {
  const options = [...choices.map(({ label }) => label), 'Cancel']
  showChoiceMenu({ message, options, cancelButtonIndex: choices.length }, (index) => {
    if (index !== undefined) choices[index]?.run()
  })
}
