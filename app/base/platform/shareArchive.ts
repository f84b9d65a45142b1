import { File } from 'expo-file-system'
import { isAvailableAsync, shareAsync } from 'expo-sharing'
import { ApiError } from '../api/ApiError'
import { getAuthHeaders } from '../api/authHeaders'
import { API_URL } from '../config/buildConfig'
import { withNamedFile } from './withNamedFile'

export type Archive = {
  /** The server's address of it. */
  path: string
  /** What the person sees it called, without ".zip". */
  name: string
}

/** Downloads an archive and hands it to the person. */
export type ShareArchive = (archive: Archive) => Promise<void>

export const shareArchive: ShareArchive = async ({ path, name }) => {
  if (!(await isAvailableAsync())) {
    throw new Error('File sharing is unavailable on this phone. The note is unchanged.')
  }
  await withNamedFile(`${name}.zip`, async (file) => {
    await downloadTo(file, path)
    if (!file.exists || file.size === 0) {
      throw new Error('The export was empty. Your note was not changed. Try again.')
    }
    await shareAsync(file.uri, {
      mimeType: 'application/zip',
      UTI: 'public.zip-archive',
      dialogTitle: 'Export note',
    })
  })
}

async function downloadTo(file: File, path: string): Promise<void> {
  const headers = await getAuthHeaders()
  try {
    await File.downloadFileAsync(API_URL + path, file, { headers })
  } catch (error) {
    if (/\b503\b/.test(String(error))) {
      throw new Error(
        'An original file is unavailable. The export was not created. Finish uploading or try again when connected.',
      )
    }
    throw new ApiError(`${path} could not be downloaded: ${error}`, 'network', null)
  }
}
