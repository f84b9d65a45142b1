import type { OutsideService } from '@fendles/core/wire/person'
import { Platform } from 'react-native'
import { HAS_PHONE_MAP } from '../../../parts/places/map/hasPhoneMap'

/** Whom the phone itself asks. */
export const phoneServices: OutsideService[] = [
  ...(HAS_PHONE_MAP
    ? [{ work: 'map', host: Platform.OS === 'android' ? 'Google Maps' : 'Apple Maps' }]
    : []),
  { work: 'notifications', host: 'exp.host' },
]
