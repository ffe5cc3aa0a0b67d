/** The bundler replaces each `process.env.EXPO_PUBLIC_…` by its value at build time. */
declare const process: { env: Record<string, string | undefined> }
