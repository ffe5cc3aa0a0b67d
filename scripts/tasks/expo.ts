/*
 * Hands its arguments to the Expo CLI and takes over its exit code, or 1 if a signal ended it.
 */
import { spawnSync } from 'node:child_process'

const args = ['node_modules/expo/bin/cli', ...process.argv.slice(2)]
process.exitCode = spawnSync(process.execPath, args, { stdio: 'inherit' }).status ?? 1
