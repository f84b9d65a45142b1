import type { OutboxOp } from '@fendles/core/wire/operations'
import { NOT_VALID_CODE } from '@fendles/core/wire/refusals'
import { Refusal } from './outcome'

/** Limits how much devices must download for one change. */
const MAX_LENGTH = 1_000_000
/** Processing deeper nesting recursively would overflow the stack. */
const MAX_LEVELS = 100

/** The text of notes has its own limit, so it isn't counted here. */
const NO_TEXTS = {
  content: '',
  contentBase: '',
  title: '',
  titleBase: '',
  itemContent: '',
  state: '',
}

export function refuseLongChange(op: OutboxOp): void {
  refuseLongValue(withoutNoteTexts(op))
}

/** Also call this for a value merged from many changes. Otherwise it could grow with each of them. */
export function refuseLongValue(value: object): void {
  if (isNestedDeeper(value, MAX_LEVELS)) {
    throw new Refusal(NOT_VALID_CODE, 'This is too deeply nested to save.')
  }
  const json = JSON.stringify(value, (_field, inner) => {
    // Throw before serializing, which would block other requests if the text is a whole book.
    if (typeof inner === 'string' && inner.length > MAX_LENGTH) throw tooLong()
    return inner
  })
  if (json.length > MAX_LENGTH) throw tooLong()
}

function withoutNoteTexts(op: OutboxOp): object {
  switch (op.entity) {
    case 'item':
    case 'correction':
    case 'note_look':
      return { ...op.payload, ...NO_TEXTS }
    case 'task_action':
      return op.payload.operations.map(({ entity, payload }) =>
        entity === 'item' ? { ...payload, ...NO_TEXTS } : payload,
      )
    default:
      return op.payload
  }
}

const tooLong = () => new Refusal(NOT_VALID_CODE, 'This is too long to save.')

function isNestedDeeper(value: unknown, levels: number): boolean {
  let level = [value]
  for (let depth = 0; level.length > 0; depth++) {
    if (depth > levels) return true
    level = level.flatMap((one) => (one && typeof one === 'object' ? Object.values(one) : []))
  }
  return false
}
