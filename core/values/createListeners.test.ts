import { expect, test } from 'vitest'
import { createListeners } from './createListeners'

test('who leaves while everybody is told hears nothing more, and nobody is left out', () => {
  const { subscribe, tell } = createListeners<[news: string]>()
  const heard: string[] = []
  const stopFirst = subscribe((news) => {
    heard.push(`first ${news}`)
    stopFirst()
    stopThird()
    subscribe((later) => heard.push(`new ${later}`))
  })
  subscribe((news) => heard.push(`second ${news}`))
  const stopThird = subscribe((news) => heard.push(`third ${news}`))
  tell('a')
  tell('b')
  expect(heard).toEqual(['first a', 'second a', 'second b', 'new b'])
})

test('a listener that fails keeps the news from nobody', () => {
  const { subscribe, tell } = createListeners()
  let heard = 0
  subscribe(() => {
    throw new Error('broken')
  })
  subscribe(() => heard++)
  expect(tell).toThrow('broken')
  expect(heard).toBe(1)
})

test('the same function may listen twice, and leave once', () => {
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
