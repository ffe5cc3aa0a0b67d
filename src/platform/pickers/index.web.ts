import { type Choice, createChooserPickers } from './chooser-pickers'

function choose({ accept, multiple, camera }: Choice): Promise<File[]> {
  // A phone takes this type for "files of no known type"; a browser would hide them.
  const takesAll = accept.includes('application/octet-stream')
  const input = document.createElement('input')
  Object.assign(input, { type: 'file', hidden: true, multiple, accept: takesAll ? '' : accept.join() })
  if (camera) input.setAttribute('capture', 'environment')
  document.body.append(input)
  return new Promise<File[]>((resolve) => {
    input.onchange = () => resolve([...(input.files ?? [])])
    input.oncancel = () => resolve([])
    // Unlike `click`, this fails when the browser won't open the chooser.
    input.showPicker()
  }).finally(() => input.remove())
}

export const pickers = createChooserPickers(choose)
