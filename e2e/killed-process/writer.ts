// The child of `killed-process.test.ts`: tells what it finds, then writes until it is killed.
import { readLedger, writeLedger } from '@/diagnostics/probes/ledger'

process.on('message', (first: number) => writeLedger(first, (entry) => process.send?.(entry)))
process.on('disconnect', () => process.exit())
process.send?.(await readLedger())
