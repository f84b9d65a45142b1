/** In a browser nothing is installed. */
export const buildNumber: string | null = null

export const platformName = 'Browser'
