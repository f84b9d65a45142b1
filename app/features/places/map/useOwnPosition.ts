import { showMessage } from '@fendles/app/base/frame/appMessage'
import { openAppSettings } from '@fendles/app/base/platform/appSettings'
import {
  getCoordsIfGranted,
  getForegroundPermission,
  lastPosition,
  requestAndGetCoords,
} from '@fendles/app/base/platform/position/position'
import type { PositionPermission } from '@fendles/app/base/platform/position/positionSensor'
import type { Coordinates } from '@fendles/core/places/mapRegion'
import { withResolvers } from '@fendles/core/values/withResolvers'
import { failure } from '@fendles/core/wording/failure'
import { useEffect, useRef, useState, useSyncExternalStore } from 'react'

const POSITION_TIMEOUT_MS = 12_000
/** Longer, because the person has to answer the phone's permission dialog first. */
const PERMISSION_TIMEOUT_MS = 45_000

export const LOCATE_LABEL: Record<PositionPermission, string> = {
  undetermined: 'Show my location on the map',
  granted: 'Recentre the map on my location',
  denied: 'Location is off for Fendles — open Settings',
}
export const LOCATE_BUSY_LABEL = 'Finding your location'

const REFUSED = failure({ verb: 'use', object: 'your location', detail: 'off for Fendles' })
const NOT_FOUND = failure({ verb: 'get', object: 'your location' })

/**
 * The person's location. It is only read automatically if they have allowed that before. `locate` asks for
 * permission.
 */
export function useOwnPosition() {
  const position = useSyncExternalStore(lastPosition.subscribe, lastPosition.get)
  const [permission, setPermission] = useState<PositionPermission>('undetermined')
  const [isBusy, setIsBusy] = useState(false)
  const isUnderWay = useRef(false)
  useEffect(() => {
    void getForegroundPermission().then(setPermission)
    void getCoordsIfGranted()
  }, [])

  async function locate(): Promise<Coordinates | null> {
    if (isUnderWay.current) return null
    isUnderWay.current = true
    setIsBusy(true)
    const newPosition = await findPosition(await getForegroundPermission())
    const newPermission = await getForegroundPermission()
    isUnderWay.current = false
    setIsBusy(false)
    setPermission(newPermission)
    if (!newPosition) explainFailure(newPermission)
    return newPosition
  }
  return { position, permission, isBusy, locate }
}

function findPosition(permission: PositionPermission): Promise<Coordinates | null> {
  if (permission === 'denied') return Promise.resolve(null)
  return permission === 'granted'
    ? withTimeout(POSITION_TIMEOUT_MS, getCoordsIfGranted())
    : withTimeout(PERMISSION_TIMEOUT_MS, requestAndGetCoords())
}

async function withTimeout<Found>(ms: number, finding: Promise<Found>): Promise<Found | null> {
  const { promise: tooLate, resolve } = withResolvers<null>()
  const timer = setTimeout(resolve, ms, null)
  try {
    return await Promise.race([finding, tooLate])
  } finally {
    clearTimeout(timer)
  }
}

function explainFailure(permission: PositionPermission): void {
  const isRefused = permission === 'denied'
  const settings = openAppSettings && { label: 'Settings', onPress: openAppSettings }
  showMessage({
    kind: 'failure',
    text: isRefused ? REFUSED : NOT_FOUND,
    action: isRefused ? settings : null,
  })
}
