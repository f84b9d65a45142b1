import { playedCalendar } from '../../base/platform/playedCalendar'
import type { PhoneOwner } from './phoneOwner'
import { playedOwner } from './playedOwner'

export const phoneOwner: PhoneOwner | null = playedCalendar && playedOwner(playedCalendar.hand)
