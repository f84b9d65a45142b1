import { recordOf } from '../values/recordOf'

type MadeThing = { state: string | null; attributes: unknown }

export function recipeMadeCount({ state, attributes }: MadeThing): number {
  if (state !== 'made') return 0
  const { madeCount } = recordOf(attributes)
  const isCount = typeof madeCount === 'number' && Number.isFinite(madeCount) && madeCount >= 1
  return isCount ? Math.floor(madeCount) : 1
}

/** `stampNow`: the state was set at this moment. */
export function nextMadeState(recipe: MadeThing) {
  return { state: 'made', stampNow: true, madeCount: recipeMadeCount(recipe) + 1 } as const
}

export function previousMadeState(recipe: MadeThing) {
  const madeCount = Math.max(recipeMadeCount(recipe) - 1, 0)
  return madeCount > 0
    ? ({ state: 'made', stampNow: true, madeCount } as const)
    : ({ state: null, stampNow: false, madeCount } as const)
}
