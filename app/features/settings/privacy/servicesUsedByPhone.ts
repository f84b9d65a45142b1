import { HAS_PHONE_MAP } from '@fendles/app/parts/places/map/hasPhoneMap'
import type { OutsideService } from '@fendles/core/wire/person'
import { Platform } from 'react-native'

/** Services that the phone contacts for maps and notifications. */
export const servicesUsedByPhone: OutsideService[] = [
  ...(HAS_PHONE_MAP
    ? [{ work: 'map', host: Platform.OS === 'android' ? 'Google Maps' : 'Apple Maps' }]
    : []),
  { work: 'notifications', host: 'exp.host' },
]
