/** Web maps end at this latitude, which makes the world map square. */
const MAX_LATITUDE = 85.05112878

/** The position of a latitude on a web map: 0 is the top, 1 the bottom. */
export function worldY(lat: number): number {
  const radians = (Math.min(Math.max(lat, -MAX_LATITUDE), MAX_LATITUDE) * Math.PI) / 180
  return 0.5 - Math.log(Math.tan(Math.PI / 4 + radians / 2)) / (2 * Math.PI)
}
