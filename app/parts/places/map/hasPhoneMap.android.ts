import { HAS_ANDROID_MAP } from '@fendles/app/base/config/buildConfig'

/** In builds without an API key for maps, the map view would crash the app. */
export const HAS_PHONE_MAP = HAS_ANDROID_MAP
