import type { AccountId } from '@fendles/core/ids/recordId'
import { showQuestion } from '@fendles/core/sharing/sightWording'
import { othersWouldSeeSchema } from '@fendles/core/wire/othersWouldSee'
import { ApiError } from '../api/ApiError'
import { KeptPrivateError } from '../api/KeptPrivateError'
import { isAgreedTo } from './askDecision'

type Change<Answer> = {
  /** Asks the server, which changes nothing if anybody else would see more by it. */
  send(told: readonly AccountId[]): Promise<Answer>
  /** What the person says yes to: "Restore". */
  confirm: string
  /** Of these people they know already. */
  told?: readonly AccountId[]
}

/** Has the server change something, and asks the person first if that shows it to others. */
export async function tellingWhoSees<Answer>({
  send,
  confirm,
  told = [],
}: Change<Answer>): Promise<Answer> {
  try {
    return await send(told)
  } catch (error) {
    const refusal = othersWouldSeeSchema.safeParse(error instanceof ApiError ? error.body : null)
    if (!refusal.success) throw error
    const { people } = refusal.data
    if (!(await isAgreedTo(showQuestion(people, confirm)))) throw new KeptPrivateError()
    // Somebody else may be let in while the question is open.
    const known = [...told, ...people.map(({ userId }) => userId)]
    return tellingWhoSees({ send, confirm, told: known })
  }
}
