/** Where the server is. In the browser it serves the app too, unless the build names another. */
export const API_URL: string = process.env.EXPO_PUBLIC_API_URL ?? ''
