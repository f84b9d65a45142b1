import { succeedsOrShowsError } from '../frame/succeedsOrShowsError'
import { SETTING_WORDING } from '../preferences/settingWording'
import { type PersonChange, useChangePerson } from './personRecord'

export function useChangeSetting(): (change: PersonChange) => void {
  // `mutate` would report no error after the person has left the page.
  const { mutateAsync } = useChangePerson()
  return (change) => void succeedsOrShowsError(mutateAsync(change), SETTING_WORDING.failed)
}
