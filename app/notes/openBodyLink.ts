import { failure } from '@fendles/core/wording/failure'
import { Linking } from 'react-native'
import { showMessage } from '../frame/appMessage'

/** A shared note may hold any address, and some would act on this phone in the person's name. */
const SAFE_ADDRESS = /^(?:https?:\/\/|mailto:|tel:)/i

export async function openBodyLink(address: string): Promise<void> {
  try {
    const trimmed = address.trim()
    if (!SAFE_ADDRESS.test(trimmed)) throw new Error('This kind of address is never opened.')
    await Linking.openURL(trimmed)
  } catch {
    showMessage({ kind: 'failure', text: failure({ verb: 'open', object: 'that link' }) })
  }
}
