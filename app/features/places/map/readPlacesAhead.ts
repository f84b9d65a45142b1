import type { UpkeepJob } from '@fendles/app/base/library/createPhoneRuntime'
import { followRead } from '@fendles/app/base/library/followRead'
import { queryClient } from '@fendles/app/base/library/queryClient'
import { readOnceAhead } from '@fendles/app/base/library/readOnceAhead'
import { libraryFactQuery } from '@fendles/app/base/library/useLibraryFact'
import { mappedPlacesRead } from '@fendles/client/reads/places/placesOnMap'
import { MAP_REGION_FACT } from './useMapViewport'
import { PANEL_FACT } from './usePanelOpen'

/**
 * Reads the places when the app starts, so that the map opens sooner. Notes with a location aren't
 * read ahead, because each start of the app would then search all notes.
 */
export const readPlacesAhead: UpkeepJob = (client) => {
  void queryClient.prefetchQuery(libraryFactQuery(MAP_REGION_FACT))
  void queryClient.prefetchQuery(libraryFactQuery(PANEL_FACT))
  return readOnceAhead(followRead(client, mappedPlacesRead()))
}
