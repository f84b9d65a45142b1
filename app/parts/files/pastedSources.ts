import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readOnce } from '@fendles/client/reads/makeRead'
import { fileRead } from '@fendles/client/reads/noteFiles'
import type { PastedFile } from '@fendles/core/editor-messages/pageMessages'
import { queryClient } from '../../base/library/queryClient'
import { type PickedSource, UNMEASURED } from '../../base/platform/filePort'
import { pastedSource } from '../../base/platform/pastedSource'
import { fileAddressQuery } from './fileAddress'

export function pastedSources(
  client: LibraryClient,
  pasted: readonly PastedFile[],
): Promise<PickedSource[]> {
  return Promise.all(
    pasted.map((file) =>
      file.copyOf === undefined
        ? pastedSource(file).catch(
            (failure): PickedSource => ({ ...GONE, name: file.name, mime: file.type, failure }),
          )
        : sourceInLibrary(client, file.copyOf),
    ),
  )
}

async function sourceInLibrary(client: LibraryClient, id: string): Promise<PickedSource> {
  const [file] = await readOnce(client.db, fileRead(id))
  if (!file) return GONE
  const { name, mime, byteSize, width, height, durationSec } = file
  const durationMs = durationSec === null ? null : durationSec * 1000
  const address = await queryClient.fetchQuery(fileAddressQuery(client, file)).catch(() => NOWHERE)
  return { address, name, mime, byteSize, width, height, durationMs }
}

/** An invalid address, so that adding the file fails with an error message. */
const NOWHERE = 'nowhere:'

const GONE: PickedSource = {
  address: NOWHERE,
  name: null,
  mime: null,
  byteSize: null,
  ...UNMEASURED,
}
