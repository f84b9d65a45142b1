import { createContext, Script } from 'node:vm'
import { expect, test } from 'vitest'
import { type TextReader, textReaders } from './testTextReaders'
import { processorTime } from './values/testProcessorTime'

/** Where a search that begins anew at each letter would never come to an end. */
const MONOTONOUS = ['a ', 'a. ', '[', ' ', '\n', '1', '>', '!', '![a](fendles://attachment/']
const [SHORT, LONG] = [10_000, 40_000]

/** So little can be the clearing of memory. What is at fault takes much longer. */
const QUICK_MS = 80
/** How much longer one long text may take than as many letters in short ones. With the square, it is four. */
const IN_PROPORTION = 2.5

const context = createContext({})
const runWork = new Script('work()')
let made = 0

/** Of as many texts as have 40,000 letters together. */
function timeOf({ read }: TextReader, sign: string, length: number): number {
  const texts = Array.from(
    { length: LONG / length },
    // Not the same text again soon, as some remember what they read.
    () => sign.repeat(length / sign.length + (++made % 100)),
  )
  context.work = () => {
    for (const text of texts) {
      const answer = read(text)
      if (answer instanceof Promise) answer.catch(() => {})
      // A generator hasn't begun yet.
      else if (answer instanceof Iterator) answer.toArray()
    }
  }
  // What would go on for hours ends here, with an error.
  return processorTime(() => runWork.runInContext(context, { timeout: 10_000 }))
}

/** Again and again, as others who use the machine slow down some of it. */
function isSlow(reader: TextReader, sign: string): boolean {
  return [1, 2, 3, 4].every(() => {
    const long = timeOf(reader, sign, LONG)
    return long > QUICK_MS && long > IN_PROPORTION * timeOf(reader, sign, SHORT)
  })
}

test('whatever reads a text takes time in proportion to it', async () => {
  const slow: string[] = []
  for (const reader of await textReaders()) {
    for (const sign of MONOTONOUS) {
      try {
        if (isSlow(reader, sign)) slow.push(`${reader.name} of ${JSON.stringify(sign)}`)
      } catch (error) {
        const isEndless = Object(error).code === 'ERR_SCRIPT_EXECUTION_TIMEOUT'
        // Others refuse such a text, which is quick.
        if (!isEndless) continue
        slow.push(`${reader.name} of ${JSON.stringify(sign)}, without an end`)
        break
      }
    }
  }
  expect(slow).toEqual([])
})
