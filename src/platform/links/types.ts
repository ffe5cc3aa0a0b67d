export interface LinksPort {
  canOpen(url: string): Promise<boolean>
  /** Opens the address outside the app; fails with `LinkRefusedError` where nothing here can. */
  open(url: string): Promise<void>
}

export class LinkRefusedError extends Error {
  override name = 'LinkRefusedError'

  constructor(options?: ErrorOptions) {
    super('This link cannot be opened', options)
  }
}
