/*
 * Imports the whole package without a document and pins its export count, so adding an export
 * changes 119.
 */
import * as mascot from './index'

test('the whole package loads where there is no page, and says so when asked to draw', () => {
  expect(Object.keys(mascot)).toHaveLength(119)
  mascot.initAvatarFromPage()
  expect(() => mascot.createBoko()).toThrow('boko-mascot: no document to render into')
  expect(() => mascot.BOKO.say('Hi')).toThrow('BOKO.mount: no document')
})
