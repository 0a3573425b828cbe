/*
 * Declares the tool that puts a product idea on a canvas as one frame of screens and logic blocks.
 * The part schema describes one entry of parts, and the tool bounds how many entries a call may
 * hold. Other modules reach the tool through PRODUCT_TOOLS, as the constant that holds it is not
 * exported.
 */
import { array, byName, choice, number, object, required, string, tool } from '../schema'
import { RUNNABLE_BLOCKS } from './runnableBlocks'

/**
 * One flat shape serves both kinds, so only kind and title are required; the prefix in a
 * description tells the model which kind the field belongs to. A screen sends html, a logic part
 * contract or block. The block keys are joined when the module loads, so a key added to
 * RUNNABLE_BLOCKS appears in the text without a change here.
 */
const part = object({
  kind: required(choice(['visual', 'logic'], 'A screen or a block.')),
  title: required(string('The name of the part, such as "Habit list" or "Streak logic".')),
  html: string('visual: the complete self-contained HTML of the screen, at most 24 KB.'),
  contract: string('logic: the rule that the block keeps, in one or two sentences.'),
  block: string(`logic: optionally, a runnable catalogue block: ${Object.keys(RUNNABLE_BLOCKS).join(', ')}.`),
  blade: choice(['pure', 'effect'], 'logic: pure (default) only computes, effect touches the world.'),
})

export const CANVAS_PLACE_PRODUCT = 'canvas_place_product'
const canvasPlaceProduct = tool(
  CANVAS_PLACE_PRODUCT,
  `PLACE a product idea on the open canvas while the person talks it through: one frame, titled with the
    product's name, that holds up to six parts. A visual part is a screen in self-contained HTML (inline
    styles and script, nothing fetched from outside), which the canvas sandbox shows as an MCP UI resource
    (ui://). A logic part is a block, described by the rule that it keeps (such as "counts consecutive
    check-in days") or taken from the runnable block catalogue. Placement passes the canvas permission
    gate, and one undo takes the whole product away. For free notes use whiteboard_edit.`,
  {
    canvasId: string('The id of an open canvas, from whiteboard_read. Absent: the open canvas.'),
    title: required(string('The name of the product, shown as the title of the frame.')),
    summary: string('One sentence: what the product is for.'),
    x: number('The left edge of the frame. Absent: placed beside the existing content.'),
    y: number(),
    parts: required({ ...array(part, 'The screens and logic blocks.'), minItems: 1, maxItems: 6 }),
  },
)

export const PRODUCT_TOOLS = byName([canvasPlaceProduct])
