import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { afterNextTransition, afterSlide, slideStarting, transitionEndListeners } from './slides'

const end = (closing?: boolean) =>
  transitionEndListeners.transitionEnd({ data: closing === undefined ? undefined : { closing } })

beforeEach(() => vi.useFakeTimers())
afterEach(() => {
  vi.runAllTimers()
  vi.useRealTimers()
})

test('runs work after the current transition, and never synchronously', () => {
  const ran: string[] = []
  afterSlide(() => ran.push('no slide'))
  expect(ran).toEqual([])
  vi.advanceTimersByTime(0)
  expect(ran).toEqual(['no slide'])

  slideStarting()
  afterSlide(() => ran.push('first'))
  const callOff = afterSlide(() => ran.push('called off'))
  afterNextTransition(() => ran.push('second'))
  callOff()
  // The end reported by the page that disappears doesn't count.
  end(true)
  vi.advanceTimersByTime(900)
  expect(ran).toEqual(['no slide'])
  end(false)
  expect(ran).toEqual(['no slide', 'first', 'second'])
  vi.runAllTimers()
  expect(ran).toHaveLength(3)
})

test('doesn’t wait long for a transition that never reports its end', () => {
  const [slide, transition, soon] = [vi.fn(), vi.fn(), vi.fn()]
  slideStarting(300)
  afterSlide(slide)
  afterNextTransition(soon, 500)
  afterNextTransition(transition)
  const calls = (ms: number) => {
    vi.advanceTimersByTime(ms)
    return [slide, soon, transition].map(({ mock }) => mock.calls.length)
  }
  expect([calls(299), calls(1), calls(200), calls(500)]).toEqual([
    [0, 0, 0],
    [1, 0, 0],
    [1, 1, 0],
    [1, 1, 1],
  ])
})

test('runs the other waiting functions if one throws', () => {
  const other = vi.fn()
  afterNextTransition(() => {
    throw new Error('first')
  })
  afterNextTransition(other)
  expect(() => end()).toThrow('first')
  expect(other).toHaveBeenCalledOnce()
})
