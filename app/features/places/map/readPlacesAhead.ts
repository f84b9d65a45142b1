import type { UpkeepJob } from '@fendles/app/base/library/createPhoneRuntime'
import { followRead } from '@fendles/app/base/library/followRead'
import { queryClient } from '@fendles/app/base/library/queryClient'
import { readOnceAhead } from '@fendles/app/base/library/readOnceAhead'
import { PREF_KEYS } from '@fendles/app/base/preferences/preferences'
import { prefQuery } from '@fendles/app/base/preferences/prefQuery'
import { mappedPlacesRead } from '@fendles/client/reads/places/placesOnMap'

/**
 * Reads the places when the app starts, so that the map opens sooner. Notes with a location aren't
 * read ahead, because each start of the app would then search all notes.
 */
export const readPlacesAhead: UpkeepJob = (client) => {
  void queryClient.prefetchQuery(prefQuery(PREF_KEYS.mapViewport))
  void queryClient.prefetchQuery(prefQuery(PREF_KEYS.mapPanelCollapsed))
  return readOnceAhead(followRead(client, mappedPlacesRead()))
}
