import type { PastedFile } from '@fendles/core/editor-messages/pageMessages'
import { bytesOfBase64 } from '@fendles/core/values/base64'
import { sourceOf } from './filePicker.web'
import type { PickedSource } from './filePort'

export async function pastedSource({ name, type, data }: PastedFile): Promise<PickedSource> {
  return sourceOf(new File([bytesOfBase64(data)], name, { type }))
}
