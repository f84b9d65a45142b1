import { Sql } from '@fendles/core/schema/sql'
import type { TextEdit } from '@fendles/core/text-merge/textEdits'
import * as fc from 'fast-check'
import { expect, test } from 'vitest'
import { openTestDevice } from '../testDevice'
import { startTestServer } from '../testServer'
import { waitForFollowUp } from '../testSync'
import { openSlowDevice, PUSHES, TEXTS } from './testSlowDevice'
import { type OpenField, TYPED_FIELDS, type TypedField } from './testTypedFields'

/** Tests the same few fields each time. Use `FENDLES_LOST_ANSWERS=1000` to look for rare faults. */
const { FENDLES_LOST_ANSWERS: count = 40, FENDLES_LOST_ANSWERS_SEED: seed = 4 } = process.env
const BATCH_SIZE = Math.min(40, Math.ceil(Number(count) / 4))

/** What happens to each batch in turn. */
const TROUBLES = [
  { lost: /./, restarts: false },
  { lost: /./, restarts: true },
  { lost: PUSHES, restarts: false },
  { lost: TEXTS, restarts: true },
]

const anyStep = fc.record({
  /** "writeOn" continues the last word, "erase" deletes it. */
  onPhone: fc.constantFrom('write', 'writeOn', 'writeOn', 'erase', 'tick', null),
  onTablet: fc.constantFrom('write', 'removeLine', ...Array<null>(6).fill(null)),
})
const anyPlan = fc.record({
  field: fc.constantFrom(...(Object.keys(TYPED_FIELDS) as (keyof typeof TYPED_FIELDS)[])),
  /** Where the phone writes. The tablet writes at the other end, so that their words can be merged. */
  isAtStart: fc.boolean(),
  steps: fc.tuple(anyStep, anyStep, anyStep),
})
type Plan = typeof anyPlan extends fc.Arbitrary<infer Value> ? Value : never
type Step = NonNullable<Plan['steps'][0]['onPhone' | 'onTablet']>

test('neither loses nor doubles what people type while the server’s answers get lost', {
  timeout: 240_000 + Number(count) * 3000,
}, async () => {
  const server = await startTestServer()
  const anna = await server.person('anna')
  const phone = await openSlowDevice(server, anna)
  const tablet = await openTestDevice(server, anna, 'tablet')
  tablet.connect()
  const plans = await fc.sample(anyPlan, { numRuns: Number(count), seed: Number(seed) })
  const wrong: string[] = []

  async function play(batch: readonly Plan[], nth: number): Promise<void> {
    const { lost, restarts } = TROUBLES[nth % TROUBLES.length] ?? expect.unreachable()
    const fields = []
    for (const [index, plan] of batch.entries()) {
      const open = await TYPED_FIELDS[plan.field].make(phone, `a${nth}.${index} b c`)
      fields.push({ plan, open })
    }
    await waitForFollowUp(server, phone, tablet)
    const writers = fields.map(({ plan, open }) => ({
      plan,
      onPhone: openWriter(plan, () => open(phone), { prefix: 'p', isAtStart: plan.isAtStart }),
      onTablet: openWriter(plan, () => open(tablet), { prefix: 't', isAtStart: !plan.isAtStart }),
    }))
    for (const { onPhone, onTablet } of writers) {
      for (const { field } of [onPhone, onTablet]) await expect.poll(field.isReady).toBe(true)
    }
    phone.loseAnswers(lost)
    for (const [step, hasWaited] of [nth % 3 === 0, true, nth % 3 === 1].entries()) {
      for (const { plan, onPhone } of writers) await onPhone.take(plan.steps[step]?.onPhone)
      await sendWithoutAnswer(writers, lost)
      // After ten seconds, text counts as written offline.
      if (hasWaited) await phone.db.execute(MAKE_UNSENT_TEXT_OLDER)
      for (const { plan, onPhone, onTablet } of writers) {
        const does = plan.steps[step]?.onTablet
        await onTablet.take(does)
        if (does !== 'removeLine' || !onTablet.field.removeLine) continue
        // Only what is written from now on has to survive.
        onPhone.words.length = 0
        onTablet.words.length = 0
      }
      await expect.poll(tablet.unsent).toEqual([])
      if (!restarts) continue
      for (const { onPhone } of writers) onPhone.field.close()
      await phone.disconnect()
      phone.connect()
      for (const { onPhone } of writers) await onPhone.reopen()
    }
    const before = await Promise.all(writers.map(({ onPhone }) => onPhone.field.shown()))
    phone.loseAnswers(null)
    for (const { onPhone } of writers) onPhone.field.retry()
    await waitForFollowUp(server, phone, tablet)
    for (const [index, { plan, onPhone, onTablet }] of writers.entries()) {
      const after = await onPhone.field.shown()
      const text = await onPhone.field.read()
      const words = { text, phone: onPhone.words, tablet: onTablet.words }
      const isAlone = plan.steps.every((step) => step.onTablet === null)
      const hasChanged = isAlone && after !== before[index]
      const found = [...(hasChanged ? ['changed'] : []), ...wrongWords(plan, words)]
      if (found.length > 0) wrong.push(JSON.stringify([found, before[index], after, plan], null, 1))
      onPhone.field.close()
      onTablet.field.close()
    }
  }

  /** Waits until the server has received what was written on the phone, though the phone can't know that. */
  async function sendWithoutAnswer(writers: readonly { onPhone: Writer }[], lost: RegExp) {
    phone.sent.length = 0
    const addresses = new Set<string>()
    for (const { onPhone } of writers) {
      const { sentTo, retry } = onPhone.field
      if (onPhone.hasWritten && lost.test(sentTo)) addresses.add(sentTo)
      retry()
    }
    const left = () => [...addresses].filter((to) => !phone.sent.some((sent) => sent.includes(to)))
    await expect.poll(left).toEqual([])
  }

  for (let from = 0; from < plans.length; from += BATCH_SIZE) {
    await play(plans.slice(from, from + BATCH_SIZE), from / BATCH_SIZE)
  }
  const refused = await phone.db.getAll(Sql`SELECT entity, payload, message FROM refused_writes`)
  await phone.close()
  await tablet.close()
  await server.stop()
  expect([...wrong, ...refused]).toEqual([])
})

const MAKE_UNSENT_TEXT_OLDER = Sql`UPDATE note_text_updates
  SET created_at = strftime('%Y-%m-%dT%H:%M:%f000Z', created_at, '-1 minute')`

type Writer = ReturnType<typeof openWriter>

/** Somebody who writes numbered words at one end of a field. `words` are those that should be there in the end. */
function openWriter(
  plan: Plan,
  open: () => OpenField,
  { prefix, isAtStart }: { prefix: string; isAtStart: boolean },
) {
  const { isMerged }: TypedField = TYPED_FIELDS[plan.field]
  const words: string[] = []
  let count = 0
  let field = open()
  let hasWritten = false

  function edit(text: string, step: Step): TextEdit {
    const last = words.at(-1) ?? ''
    const at = last === '' ? -1 : text.indexOf(last)
    const end = at + last.length
    if (at !== -1 && step === 'writeOn') {
      words.splice(-1, 1, `${last}x`)
      return { from: end, to: end, insert: 'x' }
    }
    if (at !== -1 && step === 'erase' && text !== last) {
      words.pop()
      return isAtStart
        ? { from: at, to: end + 1, insert: '' }
        : { from: at - 1, to: end, insert: '' }
    }
    const word = `${prefix}${count++}`
    words.push(word)
    const from = isAtStart ? 0 : text.length
    // A new line also gets words between those of the two devices, which would otherwise write in the same place.
    if (text === '') return { from, to: from, insert: isAtStart ? `${word} b c` : `b c ${word}` }
    return { from, to: from, insert: isAtStart ? `${word} ` : ` ${word}` }
  }

  return {
    get field() {
      return field
    },
    get hasWritten() {
      return hasWritten
    },
    words,
    async reopen(): Promise<void> {
      field = open()
      await expect.poll(field.isReady).toBe(true)
    },
    async take(step: Step | null | undefined): Promise<void> {
      const text = await field.read()
      // The tablet may not have received the line yet.
      if (!step || (text === '' && prefix === 't')) return
      // The person has seen that the other device's name replaced theirs.
      if (!isMerged) words.splice(0, words.length, ...words.filter((word) => text.includes(word)))
      if (step === 'tick') await field.tick?.()
      else if (step === 'removeLine') await field.removeLine?.()
      else {
        await field.write(edit(text, step))
        hasWritten = true
      }
    },
  }
}

function wrongWords(
  { field }: Plan,
  { text, phone, tablet }: { text: string; phone: string[]; tablet: string[] },
): string[] {
  const { isMerged }: TypedField = TYPED_FIELDS[field]
  const found = text.split(' ')
  const lost = (words: string[]) => words.filter((word) => !found.includes(word))
  const isOneLost = lost(phone).length > 0 && lost(tablet).length > 0
  const missing = isMerged || isOneLost ? lost([...phone, ...tablet]) : []
  const doubled = found.filter((word, index) => found.indexOf(word) !== index)
  return [...missing.map((word) => `lost ${word}`), ...doubled.map((word) => `doubled ${word}`)]
}
