import { showMessage } from '../frame/appMessage'
import { SETTING_WORDING } from '../preferences/settingWording'
import { type PersonChange, useChangePerson } from './personRecord'

export function useChangeSetting(): (change: PersonChange) => void {
  const { mutate } = useChangePerson()
  const onError = () => showMessage({ kind: 'failure', text: SETTING_WORDING.failed })
  return (change) => mutate(change, { onError })
}
