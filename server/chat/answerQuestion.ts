import type { ServerContext } from '../context'
import { answerWithoutModel } from './found/answerWithoutModel'
import { answerByModel } from './model/answerByModel'
import type { Turn } from './turns'

export async function answerQuestion(context: ServerContext, turn: Turn): Promise<void> {
  const ai = context.ai?.(turn.rows.account)
  await (ai ? answerByModel(context, ai, turn) : answerWithoutModel(context, turn))
}
