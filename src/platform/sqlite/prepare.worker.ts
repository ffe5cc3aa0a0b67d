// The worker's first import: SQLite reads both of these while it loads.
Object.assign(globalThis, {
  __ExpoImportMetaRegistry: { url: self.location.href },
  sqlite3ApiConfig: { disable: { vfs: { kvvfs: true, opfs: true, 'opfs-vfs': true, 'opfs-wl': true } } },
})
