import { beforeEach, expect, test, vi } from 'vitest'
import { type ChoiceMenu, destructiveRows } from './choiceMenu'
import type { AlertWording } from './showAlert'
import { hostChoiceMenus, type OpenMenuSheet, showChoiceMenu } from './showChoiceMenu'

const showAlert = vi.hoisted(() => vi.fn<(words: AlertWording) => void>())
vi.mock('./showAlert', () => ({ showAlert }))

const recording: ChoiceMenu = {
  title: 'Recording',
  options: ['Add words to note', 'Copy words', 'Delete recording', 'Cancel'],
  destructiveButtonIndex: 2,
  cancelButtonIndex: 3,
}
const cancelFirst: ChoiceMenu = {
  options: ['Cancel', 'A', 'B'],
  cancelButtonIndex: 0,
  destructiveButtonIndex: 2,
}
const noCancel: ChoiceMenu = { options: ['A', 'B'], cancelButtonIndex: 5 }

const onChoose = vi.fn()
beforeEach(() => vi.clearAllMocks())

test.each([
  ['a chosen row gives its index', recording, 2, [2]],
  ['a dismissed menu gives the index of the cancel row', recording, -1, [3]],
  ['the index of a chosen row counts the hidden cancel row before it', cancelFirst, 1, [2]],
  ['a row that doesn’t exist counts as cancelling', cancelFirst, 9, [0]],
  ['a dismissed menu without a cancel row gives no answer', noCancel, -1, []],
])('%s', (_what, menu, answer, chosen) => {
  const stopHosting = hostChoiceMenus((_sheet, onAnswer) => onAnswer(answer))
  showChoiceMenu(menu, onChoose)
  stopHosting()
  expect(onChoose.mock.calls.flat()).toEqual(chosen)
})

test('the sheet doesn’t show the cancel row', () => {
  const sheet = vi.fn<OpenMenuSheet>()
  const stopHosting = hostChoiceMenus(sheet)
  showChoiceMenu(cancelFirst, onChoose)
  stopHosting()
  expect(sheet.mock.lastCall?.[0]).toMatchObject({
    options: ['A', 'B'],
    destructiveButtonIndex: [1],
    cancelButtonIndex: -1,
  })
})

test('ignores destructive indexes that don’t exist', () => {
  const options = ['A', 'B', 'C']
  expect(destructiveRows({ options, destructiveButtonIndex: [1, 1, 7, 1.5, -1] })).toEqual([1, 1])
})

test('without a sheet, a short menu opens as an alert', () => {
  showChoiceMenu({ ...cancelFirst, destructiveButtonIndex: [0, 2] }, onChoose)
  const alert = showAlert.mock.lastCall?.[0]
  expect(alert?.title).toBe('')
  expect(alert?.buttons?.map(({ style }) => style)).toEqual(['cancel', 'default', 'destructive'])
  alert?.buttons?.[2]?.onPress?.()
  alert?.onDismiss?.()
  expect(onChoose.mock.calls).toEqual([[2], [0]])
})

test('without a sheet, a long menu can’t open', () => {
  showChoiceMenu(recording, onChoose)
  expect(showAlert).toHaveBeenCalledExactlyOnceWith({
    title: 'That menu could not open',
    message: 'Try again in a moment.',
  })
})
