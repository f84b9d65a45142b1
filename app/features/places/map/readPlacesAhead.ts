import type { UpkeepJob } from '@fendles/app/base/library/createPhoneRuntime'
import { followRead } from '@fendles/app/base/library/followRead'
import { queryClient } from '@fendles/app/base/library/queryClient'
import { readOnceAhead } from '@fendles/app/base/library/readOnceAhead'
import { PREF_KEYS } from '@fendles/app/base/preferences/preferences'
import { prefQuery } from '@fendles/app/base/preferences/prefQuery'
import { mappedPlacesRead } from '@fendles/client/reads/placesOnMap'

/**
 * Reads the places before the map is opened, because reading thousands of them takes longer than drawing them. Notes
 * with a location are only read when the map opens, because finding them takes a pass over all notes.
 */
export const readPlacesAhead: UpkeepJob = (client) => {
  void queryClient.prefetchQuery(prefQuery(PREF_KEYS.mapViewport))
  void queryClient.prefetchQuery(prefQuery(PREF_KEYS.mapPanelCollapsed))
  return readOnceAhead(followRead(client, mappedPlacesRead()))
}
