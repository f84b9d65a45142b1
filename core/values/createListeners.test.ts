import { expect, test } from 'vitest'
import { createListeners } from './createListeners'

test('doesn’t call listeners that another listener has just removed or added', () => {
  const { subscribe, tell } = createListeners<[news: string]>()
  const calls: string[] = []
  const stopFirst = subscribe((news) => {
    calls.push(`first ${news}`)
    stopFirst()
    stopThird()
    subscribe((later) => calls.push(`new ${later}`))
  })
  subscribe((news) => calls.push(`second ${news}`))
  const stopThird = subscribe((news) => calls.push(`third ${news}`))
  tell('a')
  tell('b')
  expect(calls).toEqual(['first a', 'second a', 'second b', 'new b'])
})

test('calls all listeners even if one throws', () => {
  const { subscribe, tell } = createListeners()
  let heard = 0
  subscribe(() => {
    throw new Error('broken')
  })
  subscribe(() => heard++)
  expect(tell).toThrow('broken')
  expect(heard).toBe(1)
})

test('keeps a function’s second subscription if the first is stopped', () => {
  const { subscribe, tell } = createListeners()
  let heard = 0
  const listener = () => heard++
  const stop = subscribe(listener)
  subscribe(listener)
  stop()
  stop()
  tell()
  expect(heard).toBe(1)
})
