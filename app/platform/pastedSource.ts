import type { PastedFile } from '@fendles/core/editor-messages/pageMessages'
import { randomUUID } from 'expo-crypto'
import { File, Paths } from 'expo-file-system'
import { type PickedSource, UNMEASURED } from './filePort'

/** Makes a pasted file one that can be kept like those of a picker. */
export async function pastedSource({ name, type, data }: PastedFile): Promise<PickedSource> {
  // The phone clears it away.
  const file = new File(Paths.cache, `${randomUUID()}.pasted`)
  await file.write(data, { encoding: 'base64' })
  return { address: file.uri, name, mime: type || null, byteSize: null, ...UNMEASURED }
}
