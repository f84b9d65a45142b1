export const snappy = { damping: 22, stiffness: 320, mass: 1 }
export const gentle = { damping: 36, stiffness: 340, mass: 1 }
export const bouncy = { damping: 14, stiffness: 260, mass: 1 }
export const sheetSpring = { damping: 32, stiffness: 280, mass: 1, overshootClamping: true }
/** Ends earlier than other springs, when the remaining movement is too small to see. */
export const sheetAnimation = { ...sheetSpring, energyThreshold: 0.000001 }

/** In milliseconds. */
export const duration = { fadeIn: 160, fadeOut: 120, sheetDim: 200, transitionMax: 350 }

export const EASING_BEZIERS = {
  easeOut: [0.22, 1, 0.36, 1],
  easeInOut: [0.65, 0, 0.35, 1],
} as const

/** Opacities that pulse between 1 and `floor`. Each half takes `halfMs`. */
export const SKELETON_BREATH = { floor: 0.55, halfMs: 800 }
export const WORKING_BREATH = { floor: 0.45, halfMs: 700 }
