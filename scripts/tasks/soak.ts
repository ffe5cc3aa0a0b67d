import { Steps } from '../steps'

// The same tests with many more rounds, and the `*.soak.ts` files beside them.
process.env.NIMBREL_SOAK = '1'

const steps = new Steps()
await Promise.all([steps.unitTests(), steps.flows()])
steps.finish()
