// Nothing uses this yet.

import type * as Y from 'yjs'
import type { TextStretch } from '../text-merge/deviceText'
import { isReservedClientId } from './writerIds'

/** The ranges that people wrote. The server writes its own text under reserved ids. */
export function textWrittenByDevices(text: Y.Text): TextStretch[] {
  const stretches: TextStretch[] = []
  let offset = 0
  for (let item = text._start; item; item = item.right) {
    if (item.deleted || !item.countable) continue
    const end = offset + item.length
    if (!isReservedClientId(item.id.client)) {
      const last = stretches.at(-1)
      if (last?.[1] === offset) stretches.splice(-1, 1, [last[0], end])
      else stretches.push([offset, end])
    }
    offset = end
  }
  return stretches
}
