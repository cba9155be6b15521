/**
 * Gives the version twice, as text and as a whole number.
 */
export const appVersionName = '2.0.0-preview.6'
export const appVersionCode = 6
