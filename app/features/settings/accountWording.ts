import type { SignedInPerson } from '@fendles/core/wire/signIn'
import { count } from '@fendles/core/wording/count'
import type { FlushOutcome } from '../../base/library/phoneSessionDeps'

export function accountName({ fullName, emailAddress }: SignedInPerson): string {
  return fullName?.trim() || emailAddress.split('@')[0] || 'You'
}

const DELETED = 'Clearing this cache deletes the local copies permanently.'

export function discardMessage(unsent: number, outcome: FlushOutcome | null): string {
  const changes = count(unsent, 'change')
  const isOne = unsent === 1
  const [are, have, them, they] = isOne
    ? ['is', 'has', 'it', 'It is']
    : ['are', 'have', 'them', 'They are']
  switch (outcome) {
    case 'no_answer':
      return `The server did not answer, so this phone could not confirm that the server saved ${changes}. ${DELETED}\n\nWait a little and try again if you want to keep them.`
    case 'signed_out':
      return `This device is signed out, so the server may lack some of what is on it. ${DELETED}\n\nTo keep everything, choose “Sign out” instead, then sign in again on this device.`
    case 'giving_back':
      return `The server has lost a part of your library, and this device is still giving it back. ${DELETED}\n\nWait until “Sync” in Settings says that nothing is waiting if you want to keep everything.`
    case 'kept_here':
      return `${changes} on this device ${are} kept here. ${they} not waiting to be sent, so connecting to the internet will not send ${them}. ${DELETED}`
    case 'refused':
      return `The server did not accept ${changes}. Waiting will not change that. ${DELETED}`
    case 'refused_some':
      return `${changes} on this device ${have} not reached the server. The server did not accept some of them, and waiting will not change that for those. ${DELETED}`
    default:
      return `${changes} on this device ${have}n't reached the server yet — most likely because you've been offline. Signing out deletes ${them} permanently.\n\nConnect to the internet and wait for sync to finish if you want to keep ${them}.`
  }
}
