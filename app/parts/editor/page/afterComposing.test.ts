import { expect, test, vi } from 'vitest'
import { afterComposing } from './afterComposing'

test('changes wait for the end of a word that WebKit only writes after the focus has left', () => {
  vi.useFakeTimers()
  const dom = Object.assign(new EventTarget(), { contains: () => true }) as unknown as HTMLElement
  vi.stubGlobal('document', { activeElement: null })
  const change = vi.fn()
  const run = afterComposing(dom)
  dom.dispatchEvent(new Event('compositionstart'))
  run(change)
  dom.dispatchEvent(new Event('focusout'))
  expect(change).not.toHaveBeenCalled()
  dom.dispatchEvent(new Event('compositionend'))
  expect(change).toHaveBeenCalledOnce()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})
