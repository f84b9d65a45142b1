import { sharingIsBackLine } from '@fendles/core/sharing/fendleSharing'
import { sharingProblem } from '@fendles/core/sharing/sharingProblem'
import type { Share, ShareTarget } from '@fendles/core/wire/sharing'
import { sharingApi, sharingFailureOf } from '../../base/api/sharingApi'
import { showMessage } from '../../base/frame/appMessage'
import { tellWithUndo } from '../../base/frame/changeWithMessage'
import { reloadSharing } from './sharingQueries'

type Ended = {
  target: ShareTarget
  /** What was done: "Removed Elias". */
  did: string
  shares: readonly Share[]
  /** Set after "Stop sharing". `who` names the people whose access or invitation ended. */
  stopped?: { endingId?: string; who: string }
  onUndone?(): unknown
}

export function tellSharingEnded({ target, did, shares, stopped, onUndone }: Ended): void {
  const { kind } = target
  tellWithUndo({
    did,
    undone: null,
    undo: async () => {
      const { notes } = await sharingApi.restore(target, shares, stopped?.endingId)
      const line = stopped && notes && sharingIsBackLine(stopped.who, notes)
      showMessage({ kind: 'receipt', text: line || 'Sharing is back as it was.' })
      reloadSharing()
      onUndone?.()
    },
    undoFailed: (error) =>
      sharingProblem(sharingFailureOf(error), { doing: 'put sharing back', kind }),
  })
}
