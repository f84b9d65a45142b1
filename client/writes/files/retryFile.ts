import { files_to_send } from '../../schema/deviceTables'
import type { WriteContext } from '../runWrite'

/** Sends a failed file again. False when it doesn't wait here any more. */
export async function retryFile(ctx: WriteContext, id: string): Promise<boolean> {
  const again = { state: 'waiting', last_error: null, updated_at: ctx.now }
  return (await ctx.update(files_to_send, id, again)) > 0
}
