/*
 * Declares one tool that makes a picture on the person's machine and places it on the open canvas,
 * with the person approving every picture.
 */
import { byName, integer, number, required, string, tool } from '../schema'

export const IMAGE_GENERATE = 'image_generate'
/**
 * x and y belong together, so the description of x covers both; leaving them out places the card
 * within view. Repeating a picture needs the seed of the earlier one.
 */
const imageGenerate = tool(
  IMAGE_GENERATE,
  `GENERATE a picture (a cover, an illustration) on the person's own machine and place it as a card on
    the open canvas. The person approves each picture; a refusal is an ordinary answer. It can take
    minutes, and the picture never leaves that machine. If the machine has no image provider, tell the
    person instead of retrying. Write the prompt in English, with concrete visual detail.`,
  {
    prompt: required(string('What the picture shows; at most 2000 characters.')),
    negative_prompt: string('What the picture must not show.'),
    seed: integer('The seed of an earlier picture, to make the same one again.'),
    why: string('One line for the person: what the picture is for.'),
    x: number('The position of the card on the canvas, with y. Absent: placed within view.'),
    y: number(),
  },
)

/**
 * imageGenerate is not exported by itself, so this list is its only way out of the module.
 */
export const IMAGE_TOOLS = byName([imageGenerate])
