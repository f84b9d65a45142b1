import type { HostInstance } from 'react-native'

/** Phones move the focus themselves. The version for browsers is in the `.web` file. */
export function moveDayFocus(_months: HostInstance | null, _days: number, _start: string): void {}
