/** Whether the device is online. */
export interface OnlineSource {
  getCurrent(): Promise<boolean>
  subscribe(listener: (online: boolean) => void): () => void
}

/** What isn't known counts as online. */
export function isNetworkStateOnline(state: { isConnected?: boolean; isInternetReachable?: boolean }): boolean {
  return state.isConnected !== false && state.isInternetReachable !== false
}
