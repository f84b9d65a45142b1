import type { HostInstance } from 'react-native'

/** Phones move the focus by themselves; browsers need the twin of this file. */
export function moveDayFocus(_months: HostInstance | null, _days: number, _start: string): void {}
