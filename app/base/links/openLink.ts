import { failure } from '@fendles/core/wording/failure'
import { Linking } from 'react-native'
import { showMessage } from '../frame/appMessage'
import { openInAppBrowser } from '../platform/inAppBrowser'
import { type LinkOpener, type LinkPurpose, openerFor } from './linkOpener'

type Way = (url: string) => Promise<unknown>

const askSystem: Way = (url) => Linking.openURL(url)

/** If one way fails, the next one is tried. */
const WAYS: Record<LinkOpener, readonly Way[]> = {
  system: [askSystem],
  app: [askSystem, openInAppBrowser],
  browser: [openInAppBrowser, askSystem],
}

export async function openLink(link: string, purpose?: LinkPurpose): Promise<boolean> {
  const url = link.trim()
  const opener = openerFor(url, purpose)
  if (opener && (await openBy(WAYS[opener], url))) return true
  const object = opener === 'system' ? 'that' : 'that link'
  showMessage({ kind: 'failure', text: failure({ verb: 'open', object }) })
  return false
}

async function openBy(ways: readonly Way[], url: string): Promise<boolean> {
  for (const open of ways) {
    try {
      await open(url)
      return true
    } catch {
      // The next one may support this link.
    }
  }
  return false
}
