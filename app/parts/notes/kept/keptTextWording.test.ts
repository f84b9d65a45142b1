import { expect, test } from 'vitest'
import { keptInNoteLine, whyKeptWording } from './keptTextWording'

test.each([
  ['- [x] Tent\n\n- [x] Map', 'Your ticks that aren’t in this note: “Tent Map”', 'You ticked'],
  [
    '- [x] Tent\n\nand a torch',
    'Your words that aren’t in this note: “Tent and a torch”',
    'You typed',
  ],
  ['- [ ] Torch', 'Your words that aren’t in this note: “Torch”', 'You typed'],
])('says whether %j was typed or only ticked', (body, line, did) => {
  const kept = { title: '', body, reason: 'read_only' } as const
  expect(keptInNoteLine(kept)).toBe(line)
  expect(whyKeptWording(kept)).toContain(did)
})
