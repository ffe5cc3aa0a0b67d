const LOCKED = "default-src 'none'; base-uri 'none'; form-action 'none'"

function allowing(sources: string): string {
  return [
    LOCKED,
    `script-src 'unsafe-inline' 'unsafe-eval' ${sources}`,
    `style-src 'unsafe-inline' ${sources}`,
    ...['img', 'font', 'media', 'connect', 'worker'].map((kind) => `${kind}-src ${sources}`),
  ].join('; ')
}

/** The content security policy of each kind of isolated page. The host serves a frame for each. */
export const FRAME_POLICIES = {
  /** Runs code and makes no requests: the sandbox, diagrams, files that a model wrote. */
  offline: allowing('data: blob:'),
  /** May also load from the web, as pages in answers expect. */
  online: allowing('data: blob: https:'),
}

export type FrameKind = keyof typeof FRAME_POLICIES

export function framePath(kind: string): string {
  return `/frames/${kind}.html`
}
