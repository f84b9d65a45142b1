import { createContext } from 'react'

/**
 * True in a card that is being pulled aside. Its links are still then: in browsers the gesture holds
 * on to what the mouse went down on, and letting go would press it.
 */
export const CardIsPulled = createContext(false)
