module.exports = {
  // SQLite's browser build reads `import.meta.url`.
  presets: [['babel-preset-expo', { unstable_transformImportMeta: true }]],
}
