import { succeedsOrShowsError } from '../frame/succeedsOrShowsError'
import { type PersonChange, useChangePerson } from './personRecord'
import { SETTING_WORDING } from './settingWording'

export function useChangeSetting(): (change: PersonChange) => void {
  // `mutate` would report no error after the person has left the page.
  const { mutateAsync } = useChangePerson()
  return (change) => void succeedsOrShowsError(mutateAsync(change), SETTING_WORDING.failed)
}
