export type BlockStyle = {
  /** All tiles side by side, all of them stacked, or only the first one. */
  treatment: 'tile' | 'stack' | 'one'
  /** Places as dots or on a real map, which is slower to draw. */
  map: 'dots' | 'live'
}
