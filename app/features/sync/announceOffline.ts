import { announce } from '@fendles/design/messages/announce'
import type { UpkeepJob } from '../../base/library/createPhoneRuntime'

/** Screen readers don't notice when the line "offline" appears above the tabs. */
export const announceOffline: UpkeepJob = ({ status }) => {
  let last = status.getSnapshot().network
  return status.subscribe(() => {
    const { network } = status.getSnapshot()
    if (network !== last) announce(network === 'offline' ? 'You’re offline' : 'You’re back online')
    last = network
  })
}
