import type { HostInstance } from 'react-native'

/** Phones move the focus themselves. */
export function moveDayFocus(_months: HostInstance | null, _days: number, _start: string): void {}
