// Everything that names the maker. Each address can be set at build time; the bundler replaces only a
// `process.env.EXPO_PUBLIC_…` that is written out in full.

const DEFAULT_API_ORIGINS = ['api', 'api2', 'api3', 'api4', 'api5'].map((name) => `https://${name}.nimbrel.invalid`)

const apiOrigins = process.env.EXPO_PUBLIC_NIMBREL_API_ORIGINS?.match(/[^\s,]+/g)

export const MAKER_ADDRESSES = {
  /** The hosted service, in the order of trying. The setting separates them by commas. */
  apiOrigins: apiOrigins ?? DEFAULT_API_ORIGINS,
  betaApiOrigin: process.env.EXPO_PUBLIC_NIMBREL_BETA_API_ORIGIN || 'https://api-beta.nimbrel.invalid',
  testApiOrigin: process.env.EXPO_PUBLIC_NIMBREL_TEST_API_ORIGIN || 'https://api-test.nimbrel.invalid',
  websiteOrigin: process.env.EXPO_PUBLIC_NIMBREL_WEBSITE_ORIGIN || 'https://www.nimbrel.invalid',
  repositoryUrl: process.env.EXPO_PUBLIC_NIMBREL_REPOSITORY_URL || 'https://code.nimbrel.invalid',
  socialProfileUrl: process.env.EXPO_PUBLIC_NIMBREL_SOCIAL_PROFILE_URL || 'https://social.nimbrel.invalid',
} as const

/** Carries the settings field `hostedAccessKey`; in a request's body the key is the member `accessKey`. */
export const HOSTED_ACCESS_KEY_HEADER = 'NIMBREL-ACCESS-KEY'
