import * as fc from 'fast-check'
import { describe, expect, test } from 'vitest'
import type { Inline } from '../document'
import { lineWritesBack, linksOnceWritten } from '../lines/lineWriter'
import { demoteMarks } from '../marks/markNodes'
import { green, link, strong, text, underline, yellow } from '../testNodes'
import { typedLine } from '../testTexts'
import { inlinePlainText, inlinesEqual } from '../tidyInlines'
import { promoteMarks } from './promoteMarks'

const address = (href: string): Inline => link(href, text(href))

describe('typed markers that form a pair', () => {
  test.each<[string, Inline[], Inline[]]>([
    ['a typed underline', [text('a ++b++')], [text('a '), underline(text('b'))]],
    ['a typed highlight', [text('==a==')], [yellow(text('a'))]],
    ['a typed green highlight', [text('=={green}a==')], [green(text('a'))]],
    [
      'markers around bold text',
      [text('++'), strong(text('a')), text('++')],
      [underline(strong(text('a')))],
    ],
    [
      'markers in bold text',
      [underline(strong(text('a ==b==')))],
      [underline(strong(text('a '), yellow(text('b'))))],
    ],
    ['markers in the text of a link', [link('/a', text('==b=='))], [link('/a', yellow(text('b')))]],
    [
      'markers around an address',
      [text('==see https://a.bc/?d==e and f==')],
      [yellow(text('see '), address('https://a.bc/?d==e'), text(' and f'))],
    ],
  ])('turns %s into formatting', (_case, typed, marked) => {
    expect(promoteMarks(typed)).toEqual(marked)
  })
})

describe('typed markers that stay text', () => {
  test.each<[string, Inline[]]>([
    ['a marker without a partner', [text('a ++b')]],
    ['markers between spaces', [text('a ++ b ++ c')]],
    ['highlight markers directly inside an underline', [underline(text('a ==b=='))]],
    ['markers inside an address', [text('https://a.bc/==d==')]],
    ['a text without markers', [text('see https://a.bc')]],
  ])('doesn’t change %s', (_case, typed) => {
    expect(promoteMarks(typed)).toEqual(typed)
  })
})

test('changes only markers, and the result stays the same when written and parsed', () => {
  const isSafe = fc.property(typedLine, (words) => {
    const typed = [text(words)]
    const marked = promoteMarks(typed)
    expect(inlinePlainText(demoteMarks(marked))).toBe(words)
    if (inlinesEqual(marked, typed)) return
    expect(lineWritesBack(marked)).toBe(true)
    expect(linksOnceWritten(marked)).toEqual(linksOnceWritten(typed))
  })
  return fc.assert(isSafe, { seed: 1, numRuns: 4000 })
})
