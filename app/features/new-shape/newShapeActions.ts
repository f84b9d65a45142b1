import { shapeRequestFor } from '@fendles/core/librarian/planState'
import type { LibrarianAct } from '@fendles/core/wire/librarian'
import { ACTION } from '@fendles/core/wording/action'
import { newShape } from '@fendles/core/wording/newShape'
import { showMessage } from '../../base/frame/appMessage'
import { askDecision } from '../../base/frame/askDecision'
import { tellWithUndo } from '../../base/frame/changeWithMessage'
import { succeedsOrShowsError } from '../../base/frame/succeedsOrShowsError'
import { applyActs, dismissActs, reopenActs } from '../../parts/librarian/change-sets/applyActs'
import { describeApplyError } from '../../parts/librarian/change-sets/applyOutcome'
import { undoChangeSet } from '../../parts/librarian/change-sets/undoChangeSet'

// These actions continue if the person leaves the page.

type Plan = { changeSetId: string; actions: readonly LibrarianAct[] }

/** Applies the plan. With `unfile`, notes that fit nowhere in it are taken off their fendles. */
export async function startUseShape(plan: Plan & { unfile: boolean }): Promise<void> {
  const { changeSetId, actions, unfile } = plan
  const { apply, decline } = shapeRequestFor(actions, unfile)
  if (decline.length > 0) {
    const declining = dismissActs({ changeSetId, actionIds: idsOf(decline) })
    if (!(await succeedsOrShowsError(declining, newShape.startFailed))) return
  }
  if (apply.length > 0) await applyOrTell(changeSetId, idsOf(apply))
}

async function applyOrTell(changeSetId: string, actionIds: readonly string[]): Promise<void> {
  const { kind, applied, body } = await applyActs({ changeSetId, actionIds })
  // If only some of the changes failed, the page and the home screen show that.
  if (applied > 0 || kind === 'applied' || kind === 'still_working') return
  const text = (kind === 'error' && body) || newShape.startFailed
  const onPress = () => applyOrTell(changeSetId, actionIds)
  showMessage({ kind: 'failure', text, action: { label: ACTION.tryAgain, onPress } })
}

export function askSetAsidePlan({ changeSetId, actions }: Plan, onSetAside: () => void): void {
  const actionIds = idsOf(actions.filter(({ status }) => status === 'proposed'))
  const isInUse = actions.some(({ status }) => status === 'applied')
  const did = isInUse ? 'The rest stays as it is' : 'Plan set aside'
  askDecision(isInUse ? newShape.askLeaveRest : newShape.askSetAside, async () => {
    const settingAside = dismissActs({ changeSetId, actionIds })
    if (!(await succeedsOrShowsError(settingAside, newShape.setAsideFailed))) return
    onSetAside()
    tellWithUndo({ did, undo: () => reopenActs({ changeSetId, actionIds }) })
  })
}

export function askPutBack(changeSetId: string): void {
  askDecision(newShape.askPutBack, () => void putBack(changeSetId))
}

async function putBack(changeSetId: string): Promise<void> {
  try {
    const { kind } = await undoChangeSet(changeSetId)
    if (kind === 'succeeded' || kind === 'still_working') return
    showMessage({ kind: 'failure', text: newShape.putBackFailed })
  } catch (error) {
    showMessage({ kind: 'failure', text: describeApplyError(error) })
  }
}

const idsOf = (acts: readonly LibrarianAct[]) => acts.map(({ id }) => id)
