import { sharingIsBackLine } from '@fendles/core/sharing/fendleSharing'
import { sharingProblem } from '@fendles/core/sharing/sharingProblem'
import type { Share, ShareTarget } from '@fendles/core/wire/sharing'
import { sharingApi, sharingFailureOf } from '../../base/api/sharingApi'
import { showMessage } from '../../base/frame/appMessage'
import { tellWithUndo } from '../../base/frame/changeWithUndo'
import { askSharingAgain } from './sharingQueries'

type Ended = {
  target: ShareTarget
  /** "Removed Elias". */
  did: string
  shares: readonly Share[]
  /** All sharing was stopped, with these people, in words. */
  stopped?: { endingId?: string; who: string }
  onUndone?(): unknown
}

/** Says who lost a note or fendle, and offers to let them in again. */
export function tellSharingEnded({ target, did, shares, stopped, onUndone }: Ended): void {
  const { kind } = target
  tellWithUndo({
    did,
    undo: async () => {
      const { notes } = await sharingApi.restore(target, shares, stopped?.endingId)
      const isBack = stopped && notes && sharingIsBackLine(stopped.who, notes)
      showMessage({ kind: 'receipt', text: isBack || 'Sharing is back as it was.' })
      askSharingAgain()
      onUndone?.()
    },
    undoFailed: (error) =>
      sharingProblem(sharingFailureOf(error), { doing: 'put sharing back', kind }),
  })
}
