import type { OutboxOp } from '@fendles/core/wire/operations'
import type { WriteContext } from '../runWrite'

/** Wraps a write context so that it also collects the operations passed to `queue`, but not those of `queueMany`. */
export function collectOps(ctx: WriteContext) {
  const queued: OutboxOp[] = []
  const collecting: WriteContext = {
    ...ctx,
    async queue(...given) {
      const op = await ctx.queue(...given)
      queued.push(op)
      return op
    },
  }
  return { collecting, queued }
}
