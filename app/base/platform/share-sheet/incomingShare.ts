import { Directory, Paths } from 'expo-file-system'
import {
  clearSharedPayloads,
  getResolvedSharedPayloadsAsync,
  getSharedPayloads,
  type SharePayload,
} from 'expo-sharing'
import { UNMEASURED } from '../files/filePort'
import type { IncomingShares } from './incomingSharePort'
import { isFromOutside } from './isFromOutside'

/** The contents of the shares that have been read, by id. */
const contents = new Map<string, string>()

/** The phone only keeps the latest share, so `read` returns it for any id. */
export const incomingShares: IncomingShares = {
  waiting: async () => [],

  async read(id) {
    const payloads = getSharedPayloads()
    if (payloads.length === 0) {
      if (id === '' || contents.has(id)) return null
      // On Android, `expo-sharing` skips plain text files, so a shared text file arrives as an empty share.
      throw new Error('The share is empty.')
    }
    contents.set(id, JSON.stringify(payloads))
    const valuesOf = (type: SharePayload['shareType']) =>
      payloads.filter(({ shareType }) => shareType === type).map(({ value }) => value)
    const text = valuesOf('text').join('\n\n')
    const [url = '', ...more] = valuesOf('url')
    return {
      title: '',
      text: [text, ...more].join('\n').trim(),
      url,
      files: await filesOf(payloads),
    }
  },

  async remove(id) {
    // By now, the phone may hold another share that hasn't been read yet.
    if (JSON.stringify(getSharedPayloads()) === contents.get(id)) clearSharedPayloads()
  },
}

async function filesOf(payloads: SharePayload[]) {
  const hasFiles = payloads.some(({ shareType }) => shareType !== 'text' && shareType !== 'url')
  // Without files, this call would only fetch the shared link.
  const copies = hasFiles ? await getResolvedSharedPayloadsAsync() : []
  const folders = Object.values(Paths.appleSharedContainers).map(
    (container) => new Directory(container, 'Library/Caches/expo-sharing').uri,
  )
  return copies.flatMap(({ value, shareType, contentUri, originalName, contentMimeType }) => {
    const isFile = shareType !== 'text' && shareType !== 'url' && contentUri !== null
    if (!isFile || !isFromOutside(value, folders)) return []
    const file = { address: contentUri, name: originalName, mime: contentMimeType }
    return [{ ...file, byteSize: null, ...UNMEASURED }]
  })
}
