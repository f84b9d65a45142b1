import type { ServerContext } from '../context'
import type { StoredFile } from './storedFiles'

const HOUR = 3600

export type FileUse = 'read' | 'write'

/** An address that carries its own permission, for one file, one use and a while. */
export async function fileAddress(
  { tokens }: Pick<ServerContext, 'tokens'>,
  { origin, account, file, use }: FileAccess & { origin: string },
): Promise<string> {
  const claims = { sub: account, file: file.id, use }
  // A large video on a slow line takes long to send, and a note's files are listed once an hour.
  const permission = await tokens.sign('file', claims, 2 * HOUR)
  return `${origin}/files/${file.id}?permission=${permission}`
}

type FileAccess = { account: string; file: Pick<StoredFile, 'id'>; use: FileUse }

/** The account whose file the permission opens, or null. */
export async function permittedAccount(
  { tokens }: Pick<ServerContext, 'tokens'>,
  { permission, id, use }: { permission: string; id: string; use: FileUse },
): Promise<string | null> {
  const claims = await tokens.read('file', permission)
  return claims?.file === id && claims.use === use ? String(claims.sub) : null
}
