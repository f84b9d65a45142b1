import { API_URL } from '../config/buildConfig'
import { ApiError } from './ApiError'
import { getAuthHeaders } from './authHeaders'
import { refusalOf } from './request'

/** Downloads a file from the server, however long that takes. */
export async function download(path: string): Promise<Blob> {
  const headers = await getAuthHeaders()
  const answer = await fetch(API_URL + path, { headers }).catch((error) => {
    throw new ApiError(`Network error calling ${path}: ${error}`, 'network', null)
  })
  if (!answer.ok) throw refusalOf(path, { status: answer.status, text: await answer.text() })
  return answer.blob()
}
