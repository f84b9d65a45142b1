import { BoundedMemo } from './boundedMemo'
import type { WrittenLine } from './carefulLine'
import type { RunFixes } from './runSearch'

/** What the writer remembers of the lexer's answers. Each changes its speed, never its results. */
export const literalMemo = new BoundedMemo<boolean>(400_000)
export const destinationMemo = new BoundedMemo<boolean>(100_000)
export const bareLinkMemo = new BoundedMemo<boolean>(100_000)

export const lineMemo = new BoundedMemo<WrittenLine>(400_000, ({ text }) => text.length)

export const runMemo = new BoundedMemo<RunFixes>(400_000, ({ fixes }) => 1 + (fixes?.length ?? 0))

const memos: { clear(): void }[] = [literalMemo, destinationMemo, bareLinkMemo, lineMemo, runMemo]

export function clearWriterMemos(): void {
  for (const memo of memos) memo.clear()
}
