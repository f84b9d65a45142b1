import { showMessage } from '../../base/frame/appMessage'
import { type PersonChange, useChangePerson } from '../../base/person/personRecord'
import { REMINDER_WORDING } from '../../base/preferences/settingWording'

/** Changes the person's reminder settings, and says so when that fails. */
export function useChangeReminders(): (change: PersonChange) => void {
  const { mutate } = useChangePerson()
  const onError = () => showMessage({ kind: 'failure', text: REMINDER_WORDING.failed })
  return (change) => mutate(change, { onError })
}
