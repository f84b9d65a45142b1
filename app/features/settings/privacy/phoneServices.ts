import type { OutsideService } from '@fendles/core/wire/person'
import { Platform } from 'react-native'

/** Whom the phone itself asks. */
export const phoneServices: OutsideService[] = [
  { work: 'map', host: Platform.OS === 'android' ? 'Google Maps' : 'Apple Maps' },
  { work: 'notifications', host: 'exp.host' },
]
