import { recordOf } from '../values/recordOf'

type MadeThing = { state: string | null; attributes: unknown }

export function recipeMadeCount({ state, attributes }: MadeThing): number {
  if (state !== 'made') return 0
  const { madeCount } = recordOf(attributes)
  const isCount = typeof madeCount === 'number' && Number.isFinite(madeCount) && madeCount >= 1
  return isCount ? Math.floor(madeCount) : 1
}
