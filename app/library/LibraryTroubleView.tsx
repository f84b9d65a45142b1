import { GateView } from '../frame/GateView'
import type { LibraryTrouble, WayOut } from './libraryTrouble'

const LABELS: Record<WayOut, string> = {
  try_again: 'Try again',
  download_again: 'Download again',
  use_here: 'Use it here',
  delete_others: 'Delete them and continue',
  remove_again: 'Try again',
  sign_out: 'Sign out',
  stay_signed_in: 'Stay signed in',
}

type Props = { trouble: LibraryTrouble; onTake(way: WayOut): void }

export function LibraryTroubleView({ trouble: { title, body, ways }, onTake }: Props) {
  const actions = ways.map((way) => ({ label: LABELS[way], onPress: () => onTake(way) }))
  return <GateView headline={title} line={body} actions={actions} />
}
