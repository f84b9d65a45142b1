import { ACTION } from '@fendles/core/wording/action'
import { GateView } from '../frame/GateView'
import type { LibraryTrouble, RecoveryChoice } from './libraryTrouble'

const LABELS: Record<RecoveryChoice, string> = {
  try_again: ACTION.tryAgain,
  download_again: 'Download again',
  use_here: 'Use it here',
  bring_along: 'Bring it along',
  delete_others: 'Delete them and continue',
  leave_others: 'Continue without them',
  remove_again: ACTION.tryAgain,
  sign_out: 'Sign out',
  stay_signed_in: 'Stay signed in',
}

type Props = { trouble: LibraryTrouble; onTake(choice: RecoveryChoice): void }

export function LibraryTroubleView({ trouble, onTake }: Props) {
  const { title, body, choices, labels } = trouble
  const actions = choices.map((way) => ({
    label: labels?.[way] ?? LABELS[way],
    onPress: () => onTake(way),
  }))
  return <GateView headline={title} line={body} actions={actions} />
}
