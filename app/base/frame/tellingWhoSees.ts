import type { AccountId } from '@fendles/core/ids/recordId'
import type { Sight } from '@fendles/core/sharing/sight'
import { showQuestion } from '@fendles/core/sharing/sightWording'
import { groupBy } from '@fendles/core/values/groupBy'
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

type Refused = {
  people: readonly Sight[]
  confirm: string
  answer(isAgreed: boolean): void
}

let underWay = 0
let refused: readonly Refused[] = []

/**
 * Has the server change something, and asks the person first if that shows it to others. About changes
 * that are made at once there is one question, when the server has answered them all.
 */
export async function tellingWhoSees<Answer>(change: Change<Answer>): Promise<Answer> {
  const { send, confirm, told = [] } = change
  let agreed: Promise<AccountId[]>
  underWay += 1
  try {
    return await send(told)
  } catch (error) {
    const refusal = othersWouldSeeSchema.safeParse(error instanceof ApiError ? error.body : null)
    if (!refusal.success) throw error
    agreed = agreeTogether(refusal.data.people, confirm)
  } finally {
    underWay -= 1
    if (underWay === 0) askAboutRefused()
  }
  // Somebody else may be let in while the question is open.
  return tellingWhoSees({ ...change, told: [...told, ...(await agreed)] })
}

/** Waits for the question, and gives of whom the person knows then. */
async function agreeTogether(people: readonly Sight[], confirm: string): Promise<AccountId[]> {
  const isAgreed = await new Promise((answer) => {
    refused = [...refused, { people, confirm, answer }]
  })
  if (!isAgreed) throw new KeptPrivateError()
  return people.map(({ userId }) => userId)
}

function askAboutRefused(): void {
  const changes = groupBy(refused, ({ confirm }) => confirm)
  refused = []
  for (const [confirm, together] of changes) {
    void isAgreedTo(showQuestion(sumOf(together), confirm)).then((isAgreed) => {
      for (const { answer } of together) answer(isAgreed)
    })
  }
}

function sumOf(changes: readonly Refused[]): Sight[] {
  const sums = new Map<AccountId, Sight>()
  for (const sight of changes.flatMap(({ people }) => people)) {
    const { notes, fendles } = sums.get(sight.userId) ?? { notes: 0, fendles: 0 }
    const sum = { ...sight, notes: notes + sight.notes, fendles: fendles + sight.fendles }
    sums.set(sight.userId, sum)
  }
  return [...sums.values()]
}
