import { MAP_TYPES } from './mapType'

export const offeredMapTypes = MAP_TYPES
