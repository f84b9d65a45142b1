import { createContext, Script } from 'node:vm'
import { expect, test } from 'vitest'
import { type TextReader, textReaders } from './testTextReaders'
import { processorTime } from './values/testProcessorTime'

/** A text that repeats one of these takes quadratic time if a search restarts at each character. */
const TO_REPEAT = ['a ', 'a. ', '[', ' ', '\n', '1', '>', '!', '![a](fendles://attachment/']
const [SHORT, LONG] = [10_000, 40_000]

/** Times up to this never count as slow, because garbage collection alone can take as long. */
const QUICK_MS = 80
/**
 * How much longer one long text may take than the same number of characters in short texts. In quadratic time, it takes
 * four times as long.
 */
const MAX_RATIO = 2.5

const context = createContext({})
const runWork = new Script('work()')
let made = 0

/** The time to read 40,000 characters, split into texts of this length. */
function timeOf({ read }: TextReader, repeated: string, length: number): number {
  const texts = Array.from(
    { length: LONG / length },
    // Each text is a little different, because some functions cache their results.
    () => repeated.repeat(length / repeated.length + (++made % 100)),
  )
  context.work = () => {
    for (const text of texts) {
      const answer = read(text)
      if (answer instanceof Promise) answer.catch(() => {})
      // A generator does nothing until it is iterated.
      else if (answer instanceof Iterator) answer.toArray()
    }
  }
  // The timeout ends functions that would run for hours.
  return processorTime(() => runWork.runInContext(context, { timeout: 10_000 }))
}

/**
 * A reader that takes quadratic time looks slow in every run. On a busy machine, others may look slow several times in a
 * row, because a long text needs more memory at once.
 */
const RUNS = 8

function isSlow(reader: TextReader, repeated: string): boolean {
  return Array.from({ length: RUNS }).every(() => {
    const long = timeOf(reader, repeated, LONG)
    return long > QUICK_MS && long > MAX_RATIO * timeOf(reader, repeated, SHORT)
  })
}

test('reads long texts in linear time', async () => {
  const slow: string[] = []
  for (const reader of await textReaders()) {
    for (const repeated of TO_REPEAT) {
      try {
        if (isSlow(reader, repeated)) slow.push(`${reader.name} of ${JSON.stringify(repeated)}`)
      } catch (error) {
        const isEndless = Object(error).code === 'ERR_SCRIPT_EXECUTION_TIMEOUT'
        // Any other error only means that the reader rejects such a text.
        if (!isEndless) continue
        slow.push(`${reader.name} of ${JSON.stringify(repeated)}, without an end`)
        break
      }
    }
  }
  // As a text, because the list of tests that passed on a second try only quotes the message.
  expect(slow.join('\n')).toBe('')
})
