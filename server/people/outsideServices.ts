import type { OutsideService } from '@fendles/core/wire/person'
import type { Settings } from '../settings'

/** The external services that this server sends people's data to. Services on the same machine aren't listed. */
export function outsideServices({
  ai,
  embeddings,
  transcriber,
  places,
}: Pick<Settings, 'ai' | 'embeddings' | 'transcriber' | 'places'>): OutsideService[] {
  const addresses = {
    ai: ai?.url,
    search: embeddings?.url,
    speech: transcriber?.url,
    places,
  }
  return Object.entries(addresses).flatMap(([work, address]) => {
    const host = address && URL.canParse(address) && new URL(address).hostname
    return host && !OWN_MACHINE.test(host) ? [{ work, host }] : []
  })
}

const OWN_MACHINE = /^(?:(?:.+\.)?localhost|127\..+|\[::1\])$/
