export { usePress } from './motion/usePress'
export { V2Text } from './type/V2Text'
