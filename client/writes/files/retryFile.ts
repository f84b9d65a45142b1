import { files_to_send } from '../../schema/deviceTables'
import type { WriteContext } from '../runWrite'

export async function retryFile(ctx: WriteContext, id: string): Promise<void> {
  const again = { state: 'waiting', last_error: null, updated_at: ctx.now }
  await ctx.update(files_to_send, id, again)
}
