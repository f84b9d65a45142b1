import type { PastedFile } from '@fendles/core/editor-messages/pageMessages'
import { randomUUID } from 'expo-crypto'
import { File, Paths } from 'expo-file-system'
import type { PickedSource } from './filePort'
import { measurePicture } from './measurePicture'

export async function pastedSource({ name, type, data }: PastedFile): Promise<PickedSource> {
  // In the cache folder, which the system cleans up.
  const file = new File(Paths.cache, `${randomUUID()}.pasted`)
  const content = typeof data === 'string' ? data : await data.arrayBuffer()
  await file.write(content, { encoding: 'base64' })
  const mime = type || null
  return {
    address: file.uri,
    name,
    mime,
    byteSize: null,
    ...(await measurePicture(file.uri, mime)),
  }
}
