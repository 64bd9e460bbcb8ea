/*
 * Checks which skin gets the large preview, when two previews count as equal, and how wide a piece
 * may be in a piece preview. The functions under test are called directly with plain objects, so
 * no component is mounted and nothing is drawn.
 */
import { expect, test } from 'vitest'
import { type BoardCropProps, fullImageCropWindow } from '../../boardPreview'
import { boardLayout } from '../../geometry'
import { cloneSkin } from './skinItem'
import { choosePreviewTarget, piecePreviewGeometry, sameCropProps } from './skinPreview'

const skin = (name: string) => cloneSkin({ name })

test.each([
  { hovered: 'seen', selected: 'current', shown: 'seen', viaCurrent: false },
  { hovered: null, selected: 'current', shown: 'current', viaCurrent: true },
  { hovered: 'unseen', selected: 'seen', shown: undefined, viaCurrent: undefined },
])('shows $shown large for $hovered over $selected', ({ hovered, selected, shown, viaCurrent }) => {
  const target = choosePreviewTarget({
    hoveredSkin: hovered === null ? null : skin(hovered),
    selectedSkin: skin(selected),
    currentSkin: skin('current'),
    // The skin in use is shown without being armed. An unarmed hovered skin gives no target at
    // all, even though the selected one is armed.
    isArmed: (name) => name === 'seen',
  })
  expect([target?.skin.name, target?.viaCurrent]).toEqual([shown, viaCurrent])
})

test('a preview is the same until its measures, its trim or its pictures change', () => {
  const geometry = boardLayout(null, null, 100)
  const props = { geometry, boardSrc: '/a.webp', pieces: [], ...fullImageCropWindow(geometry) }
  const same = (changed: Partial<BoardCropProps>) => sameCropProps(props, { ...props, ...changed })
  // The copy is another object with equal numbers, so geometry has to be compared by its values
  // and not by identity.
  expect(same({ geometry: { ...geometry } })).toBe(true)
  expect(same({ geometry: { ...geometry, imageDx: 0.1 } })).toBe(false)
  const imageCrop = { x0: 0, y0: 0.1, x1: 1, y1: 0.9 }
  expect(same({ geometry: { ...geometry, imageCrop } })).toBe(false)
  expect(same({ boardSrc: '/b.webp' })).toBe(false)
})

test('two large pieces side by side leave air between them', () => {
  const board = { params: { gridWidth: 50, gridHeight: 40 } }
  // The smaller grid step sets the limit: 0.93 × min(50, 40) = 37.2.
  expect(piecePreviewGeometry(board, { params: { pieceWidth: 60 } }).pieceWidth).toBeCloseTo(37.2)
})
