import { BoundedMemo } from '../../values/boundedMemo'

const memos: { clear(): void }[] = []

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
