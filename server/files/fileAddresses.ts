import { type AccountId, idFrom } from '@fendles/core/ids/recordId'
import type { Context } from 'hono'
import type { ServerContext } from '../context'
import type { SignedInEnv } from '../people/signedIn'
import { serverAddress } from '../serverAddress'
import type { StoredFile } from './storedFiles'

const HOUR = 3600

export type FileUse = 'read' | 'write'

/**
 * The address contains a permission for one file and one purpose. It expires after two hours, or as soon as the session
 * that asked for it ends.
 */
export async function fileAddress(
  { tokens, settings }: Pick<ServerContext, 'tokens' | 'settings'>,
  c: Context<SignedInEnv>,
  { file, use }: { file: StoredFile; use: FileUse },
): Promise<string> {
  const claims = { sub: c.var.userId, sid: c.var.sessionId, file: file.id, use }
  // Two hours, because devices keep the addresses of a note's files for up to an hour, and a phone may repeat the
  // upload of a large video long after it began.
  const permission = await tokens.sign('file', claims, 2 * HOUR)
  return `${serverAddress(c, settings)}/files/${file.id}?permission=${permission}`
}

export async function permittedAccount(
  { tokens, sessions }: Pick<ServerContext, 'tokens' | 'sessions'>,
  { permission, id, use }: { permission: string; id: string; use: FileUse },
): Promise<AccountId | null> {
  const claims = await tokens.read('file', permission)
  const isPermitted = claims?.file === id && claims.use === use
  return isPermitted && sessions.isOpen(String(claims.sid))
    ? idFrom<AccountId>(String(claims.sub))
    : null
}
