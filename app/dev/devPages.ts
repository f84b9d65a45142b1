/** A build made with EXPO_PUBLIC_DEV_PAGES=1 also has the developers' pages. */
export const DEV_PAGES = process.env.EXPO_PUBLIC_DEV_PAGES === '1'
