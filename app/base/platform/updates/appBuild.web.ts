export const buildNumber: string | null = null

export const platformName = 'Browser'
