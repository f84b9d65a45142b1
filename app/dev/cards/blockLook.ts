/** How a block shows what it has. */
export type BlockLook = {
  /** All of its tiles side by side, or one behind the other, or no more than the first. */
  treatment: 'tile' | 'stack' | 'one'
  /** Places as dots, or on a real map, which takes longer to draw. */
  map: 'dots' | 'live'
}
