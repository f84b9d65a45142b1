import { readEventWords } from './event-words/readEventWords'
import { useActiveTimezone } from './useActiveTimezone'
import { useNow } from './useNow'
import { useNowOnChange } from './useNowOnChange'
import { readAgainOn } from './readAgainOn'

Object.assign(globalThis, { probe: { readEventWords, useActiveTimezone, useNow, useNowOnChange, readAgainOn } })
