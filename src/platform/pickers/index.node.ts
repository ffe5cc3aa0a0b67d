import { createChooserPickers } from './chooser-pickers'

/** A test puts in what the person chooses, one entry for each picker to come. Without one, they cancel. */
export const nextChoices: File[][] = []

export const pickers = createChooserPickers(async () => nextChoices.shift() ?? [])
