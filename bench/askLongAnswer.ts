import { newId } from '../core/ids/recordId'
import { buildWeb, TEST_BUILD } from '../scripts/buildWeb'
import { launchChromium } from '../scripts/chromium'
import { startTestProvider } from '../server/ai/testProvider'
import { openTestConversation } from '../server/chat/testConversation'
import { noteOp, openTestAccount } from '../server/operations/testAccount'
import { startTestServer } from '../server/testServer'
import { downloadLibrary } from './downloadLibrary'
import { median } from './median'
import { reportRatio } from './reportRatio'

// How long it takes until people see the next piece of an answer from the language model, in a short and a long answer.

const PIECES = 15
const LENGTHS = [200, 20_000]

buildWeb(TEST_BUILD)
const provider = await startTestProvider()
const server = await startTestServer({ appFolder: TEST_BUILD.folder, ai: provider.settings })
const person = await openTestAccount(server, 'anna')
await person.push(noteOp(newId(), { content: 'The hose leaks', source: 'text' }))
const browser = await launchChromium()
const page = await browser.newPage({ baseURL: server.url })
await downloadLibrary(page, { server, person })
await person.allowAi()
const talk = await openTestConversation(person)

const times: number[][] = LENGTHS.map(() => [])
provider.answer = (_material, question) => {
  if (question !== 'wanted') throw new Error(`Unexpected request to the model: ${question}`)
  return { searches: ['hose'], saved_from: '', saved_until: '', changes: [], wants_answer: true }
}
provider.write = async function* () {
  let written = 0
  for (const [index, length] of LENGTHS.entries()) {
    for (let line = 0; written < length; line++) {
      const text = `Line ${index}.${line} says what the hose did on day ${written}.${line % 4 === 3 ? '\n\n' : ' '}`
      written += text.length
      yield text
    }
    await page.waitForTimeout(2000)
    for (let piece = 0; piece < PIECES; piece++) {
      const word = `piece${index}x${piece}`
      const started = Date.now()
      yield `${word} `
      yield 'and '
      const seen = await page.waitForFunction((name) => seenAt.get(name), word)
      times[index]?.push(Number(await seen.jsonValue()) - started)
    }
  }
}
await page.goto(`/chat/${talk.id}`)
await page.evaluate(watchPieces)
await page.getByRole('textbox').first().fill('What did the hose do?')
await page.keyboard.press('Enter')
const isOver = async () =>
  (await talk.messages()).some(({ role, status }) => role === 'assistant' && status !== 'streaming')
while (!(await isOver())) await page.waitForTimeout(500)
reportRatio(
  'a new piece of an answer after 20,000 letters, against one after 200 (goal: 2)',
  times.map(median).toReversed(),
)
await browser.close()
await server.stop()
provider.stop()

declare const seenAt: Map<string, number>

/** Runs in the browser, to record exactly when each piece appears. */
function watchPieces(): void {
  const seen = new Map<string, number>()
  Object.assign(window, { seenAt: seen })
  new MutationObserver((changes) => {
    const nodes = changes.flatMap(({ target, addedNodes }) => [target, ...addedNodes])
    for (const node of nodes) {
      for (const [word] of node.textContent?.matchAll(/piece\dx\d+/g) ?? []) {
        if (!seen.has(word)) seen.set(word, Date.now())
      }
    }
  }).observe(document.body, { subtree: true, childList: true, characterData: true })
}
