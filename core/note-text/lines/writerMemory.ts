import { BoundedMemo } from '../../values/boundedMemo'

const memos: { clear(): void }[] = []

/** Makes a memo for answers of the lexer: it changes the writer's speed, never its results. */
export function writerMemo<Value>(
  maxChars: number,
  sizeOf?: (value: Value) => number,
): BoundedMemo<Value> {
  const memo = new BoundedMemo(maxChars, sizeOf)
  memos.push(memo)
  return memo
}

export function clearSerializerMemory(): void {
  for (const memo of memos) memo.clear()
}
