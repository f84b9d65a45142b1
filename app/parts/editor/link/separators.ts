import type { TextEdit } from '@fendles/core/text-merge/textEdits'
import * as Y from 'yjs'

type Run = {
  /**
   * "restored": by `discardOwnChanges`. "theirs": received from others since the note was opened. "rest": everything
   * else.
   */
  owner: 'restored' | 'theirs' | 'rest'
  text: string
}

/** In Yjs, a writer's clock is the number that the writer's next character gets. */
type Clocks = {
  /** This phone's clock before `discardOwnChanges`. Text from this number on was restored. */
  before: number
  /** The clocks of all writers when the note was opened. */
  opened: ReadonlyMap<number, number>
}

/**
 * Text restored by `discardOwnChanges` may end up directly next to text that others typed in the meantime. Returns the
 * spaces and line breaks that separate them.
 */
export function separatorsFor(text: Y.Text, clocks: Clocks): TextEdit[] {
  const runs = runsOf(text, clocks)
  let end = 0
  return runs.flatMap((left, index) => {
    end += left.text.length
    const right = runs[index + 1]
    if (!right || !needsSeparator(left, right)) return []
    const [before, after] = [runs[index - 1], runs[index + 2]]
    const leftFillsLine = !before || left.text.includes('\n') || before.text.endsWith('\n')
    const rightFillsLine = !after || right.text.includes('\n') || after.text.startsWith('\n')
    return [{ from: end, to: end, insert: leftFillsLine && rightFillsLine ? '\n' : ' ' }]
  })
}

function needsSeparator(left: Run, right: Run): boolean {
  const isSeam = left.owner !== right.owner && left.owner !== 'rest' && right.owner !== 'rest'
  return isSeam && !/\s$/u.test(left.text) && !/^\s/u.test(right.text)
}

function runsOf(body: Y.Text, { before, opened }: Clocks): Run[] {
  const runs: Run[] = []
  const add = (owner: Run['owner'], text: string) => {
    const last = runs.at(-1)
    if (last?.owner === owner) last.text += text
    else if (text !== '') runs.push({ owner, text })
  }
  for (let item = body._start; item; item = item.right) {
    if (item.deleted || !item.countable) continue
    const { content, id, length } = item
    const isOwn = id.client === body.doc?.clientID
    const since = isOwn ? before : (opened.get(id.client) ?? 0)
    const text = content instanceof Y.ContentString ? content.str : '\ufffc'.repeat(length)
    // A Yjs item can hold several characters, and `since` can fall in the middle of them.
    const cut = Math.min(length, Math.max(0, since - id.clock))
    add('rest', text.slice(0, cut))
    add(isOwn ? 'restored' : 'theirs', text.slice(cut))
  }
  return runs
}
