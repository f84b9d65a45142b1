import type { Context } from 'hono'
import type { Settings } from './settings'

/**
 * Where the one who asks finds this server. Behind a proxy only the setting tells: the request says
 * what the proxy made of it, such as http where the device speaks https.
 */
export function serverAddress(c: Context, { publicUrl }: Pick<Settings, 'publicUrl'>): string {
  return publicUrl ?? new URL(c.req.url).origin
}
