/** Browsers have no installed build. */
export const buildNumber: string | null = null

export const platformName = 'Browser'
