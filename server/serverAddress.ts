import type { Context } from 'hono'
import type { Settings } from './settings'

/**
 * The address at which the client reaches this server. Behind a proxy, only the `publicUrl` setting is right: the
 * request shows how the proxy connected, for example with http although the device uses https.
 */
export function serverAddress(c: Context, { publicUrl }: Pick<Settings, 'publicUrl'>): string {
  return publicUrl ?? new URL(c.req.url).origin
}
