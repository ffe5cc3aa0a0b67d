export interface DialogButton<Answer extends string = string> {
  label: string
  answer: Answer
  style?: 'default' | 'cancel' | 'destructive'
}

export interface Dialog<Answer extends string = string> {
  title: string
  message?: string
  /** Android shows three at the most. */
  buttons: readonly DialogButton<Answer>[]
  /** Whether a tap outside, Escape and the back key answer "cancel". They do, unless this is false. */
  dismissible?: boolean
}

export interface DialogsPort {
  /** Dialogs show one at a time, in the order they were asked for. Each answers exactly once. */
  ask<const Answer extends string>(dialog: Dialog<Answer>): Promise<Answer | 'cancel'>
}

/** The dialog whose turn it is. Only the first answer counts. */
export interface OpenDialog extends Dialog {
  id: number
  answer(answer: string): void
  dismiss(): void
}
