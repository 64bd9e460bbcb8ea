// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { classifyPasteEvent } from './pastedImage'

it('leaves a picture to the field when it is pasted together with text', () => {
  const image = new File(['x'], '', { type: 'IMAGE/png' })
  const paste = (target: Element, text: string) => {
    const clipboardData = new DataTransfer()
    clipboardData.items.add(image)
    if (text) clipboardData.setData('text/plain', text)
    return classifyPasteEvent({ target, clipboardData }).action
  }
  const note = document.createElement('div')
  note.contentEditable = 'true'
  const field = document.createElement('textarea')
  expect(paste(document.body, 'text')).toBe('recognize')
  // Blank text is trimmed to nothing, so the picture still goes to the board although a text field
  // has the focus.
  expect(paste(field, ' ')).toBe('recognize')
  expect(paste(field, 'text')).toBe('ignore')
  // An editable element can take the picture itself, so no text is needed for it to be left alone.
  expect(paste(note, '')).toBe('ignore')
})
