import { type AccountId, newId } from '@fendles/core/ids/recordId'
import { OTHERS_WOULD_SEE_CODE } from '@fendles/core/wire/othersWouldSee'
import { type AlertWording, showAlert } from '@fendles/design/menus/showAlert'
import { expect, test, vi } from 'vitest'
import { ApiError } from '../api/ApiError'
import { confirmWhoSees } from './confirmWhoSees'
import { KeptPrivateError } from './KeptPrivateError'

vi.mock('@fendles/design/menus/showAlert', () => ({ showAlert: vi.fn() }))

const [elias, mia] = [newId(), newId()]
const people = [
  { userId: elias, name: 'Elias Berg', notes: 1, fendles: 0 },
  { userId: mia, name: 'Mia', notes: 2, fendles: 0 },
]

/** Like a server that refuses until `told` contains all `people`. Each refusal names one more. */
async function send(told: readonly AccountId[]): Promise<readonly AccountId[]> {
  const next = people.find(({ userId }) => !told.includes(userId))
  if (!next) return told
  const refusal = { error: OTHERS_WOULD_SEE_CODE, message: '', people: [next] }
  throw new ApiError('', 'http', 409, refusal)
}

/** Answers each alert with the button at the given index: 0 cancels, 1 confirms. */
function answer(...choices: number[]): AlertWording[] {
  const alerts: AlertWording[] = []
  vi.mocked(showAlert).mockImplementation((alert) => {
    const choice = choices[alerts.push(alert) - 1] ?? 0
    alert.buttons?.[choice]?.onPress?.()
  })
  return alerts
}

test('asks for confirmation again if the server names another person who would see more', async () => {
  const alerts = answer(1, 1)
  expect(await confirmWhoSees({ send, confirm: 'Restore' })).toEqual([elias, mia])
  expect(alerts.map(({ message }) => message)).toEqual([
    'Elias will see 1 note.',
    'Mia will see 2 notes.',
  ])
})

test('changes nothing without confirmation', async () => {
  answer(1, 0)
  const refused = confirmWhoSees({ send, confirm: 'Restore' })
  await expect(refused).rejects.toThrow(KeptPrivateError)
})

test('combines the questions about changes made at the same time', async () => {
  const alerts = answer(1, 1)
  const changes = [1, 2, 3].map(() => confirmWhoSees({ send, confirm: 'Apply' }))
  expect(await Promise.all(changes)).toEqual([1, 2, 3].map(() => [elias, mia]))
  expect(alerts.map(({ message }) => message)).toEqual([
    'Elias will see 3 notes.',
    'Mia will see 6 notes.',
  ])
})
