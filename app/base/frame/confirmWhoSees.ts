import type { AccountId } from '@fendles/core/ids/recordId'
import type { AffectedPerson } from '@fendles/core/sharing/accessChange'
import { showToOthersQuestion } from '@fendles/core/sharing/accessWording'
import { groupBy } from '@fendles/core/values/groupBy'
import { othersWouldSeeSchema } from '@fendles/core/wire/othersWouldSee'
import { ApiError } from '../api/ApiError'
import { askToConfirm } from './askDecision'
import { KeptPrivateError } from './KeptPrivateError'

type Change<Answer> = {
  /** The server refuses the change if anyone not in `told` would see more. */
  send(told: readonly AccountId[]): Promise<Answer>
  /** The label of the confirm button: "Restore". */
  confirm: string
  /** The person already knows that these people would see more. */
  told?: readonly AccountId[]
}

type Refused = {
  people: readonly AffectedPerson[]
  confirm: string
  answer(isAgreed: boolean): void
}

/** The person is asked only when this is 0, so that one question can cover all refused requests. */
let requestsUnderWay = 0
let refused: readonly Refused[] = []

/**
 * Makes a change on the server, after asking for confirmation if other people would see something new. Changes made at
 * the same time share one question if they have the same `confirm` label.
 */
export async function confirmWhoSees<Answer>(change: Change<Answer>): Promise<Answer> {
  const { send, confirm, told = [] } = change
  let agreed: Promise<AccountId[]>
  requestsUnderWay += 1
  try {
    return await send(told)
  } catch (error) {
    const refusal = othersWouldSeeSchema.safeParse(error instanceof ApiError ? error.body : null)
    if (!refusal.success) throw error
    agreed = agreeTogether(refusal.data.people, confirm)
  } finally {
    requestsUnderWay -= 1
    if (requestsUnderWay === 0) askAboutRefused()
  }
  // The server refuses again if more people got access while the question was open.
  return confirmWhoSees({ ...change, told: [...told, ...(await agreed)] })
}

async function agreeTogether(
  people: readonly AffectedPerson[],
  confirm: string,
): Promise<AccountId[]> {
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
    void askToConfirm(showToOthersQuestion(sumByPerson(together), confirm)).then((isAgreed) => {
      for (const { answer } of together) answer(isAgreed)
    })
  }
}

function sumByPerson(changes: readonly Refused[]): AffectedPerson[] {
  const sums = new Map<AccountId, AffectedPerson>()
  for (const person of changes.flatMap(({ people }) => people)) {
    const { notes, fendles } = sums.get(person.userId) ?? { notes: 0, fendles: 0 }
    const sum = { ...person, notes: notes + person.notes, fendles: fendles + person.fendles }
    sums.set(person.userId, sum)
  }
  return [...sums.values()]
}
