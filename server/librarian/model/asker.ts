import type { AccountId } from '@fendles/core/ids/recordId'
import { NoAnswerError, type Question } from '../../ai/ai'
import type { ServerContext } from '../../context'
import { isAiAllowed } from '../../people/personSettings'
import { createSpending } from './spending'

/** For questions in the background, whose answers can be long. */
const ANSWER_TIMEOUT_MS = 60_000
export const PERSON_WAITS_TIMEOUT_MS = 20_000
/** An `Asker` gives up after this many questions in a row without a valid answer. */
const MAX_FAILURES_IN_A_ROW = 2

export type Asker = ReturnType<typeof createAsker>

/** Once the model stops answering, all further questions return null. */
export function createAsker(
  { db, ai }: { db: ServerContext['db']; ai: NonNullable<ServerContext['ai']> },
  account: AccountId,
  stopped: AbortSignal,
  timeoutMs = ANSWER_TIMEOUT_MS,
) {
  let failuresInARow = 0
  const model = ai(account)
  const spending = createSpending(model.model)
  /** The names of questions that got no valid answer. */
  const unanswered: string[] = []
  const isGone = () => failuresInARow >= MAX_FAILURES_IN_A_ROW || !isAiAllowed(db, account)
  return {
    unanswered,
    spending,
    isGone,

    /** An answer that isn't usable counts as none. */
    async ask<Answer>(
      question: Omit<Question<Answer>, 'timeoutMs' | 'onUsed'>,
      isUsable: (answer: Answer) => boolean = () => true,
    ): Promise<Answer | null> {
      if (isGone()) return null
      try {
        const answer = await model.answer({ ...question, timeoutMs, onUsed: spending.add }, stopped)
        if (!isUsable(answer)) throw new NoAnswerError('It names only things that don’t exist.')
        failuresInARow = 0
        return answer
      } catch (error) {
        stopped.throwIfAborted()
        console.error(
          `The Librarian got no answer to the question "${question.name}".`,
          String(error),
        )
        failuresInARow++
        unanswered.push(question.name)
        return null
      }
    },
  }
}
