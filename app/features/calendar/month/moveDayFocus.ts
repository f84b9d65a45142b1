import type { HostInstance } from 'react-native'

/** Does nothing on phones, because `usePageKeys` only handles arrow keys in browsers. */
export function moveDayFocus(_view: HostInstance | null, _days: number, _start: string): void {}
