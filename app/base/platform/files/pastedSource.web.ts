import type { PastedFile } from '@fendles/core/editor-messages/pageMessages'
import { bytesOfBase64 } from '@fendles/core/values/base64'
import { sourceOf } from './filePicker.web'
import type { PickedSource } from './filePort'

export async function pastedSource({ name, type, data }: PastedFile): Promise<PickedSource> {
  const content = typeof data === 'string' ? bytesOfBase64(data) : data
  return sourceOf(new File([content], name, { type }))
}
