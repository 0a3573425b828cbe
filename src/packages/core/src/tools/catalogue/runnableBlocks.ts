/** The blocks that a model may place on the freeform canvas, each with its ports as the model is told them. */
export const RUNNABLE_BLOCKS = {
  'basics/number': 'out n; value is the number',
  'basics/text': 'out text; value is the text',
  'basics/add': 'in a, b; out sum',
  'basics/subtract': 'in a, b; out diff',
  'basics/multiply': 'in a, b; out product',
  'basics/uppercase': 'in text; out text',
  'basics/join': 'in a, b; out text',
  'basics/greet': 'in name; out text; value is a template in which {name} stands for the input',
  'basics/count-words': 'in text; out n',
  'basics/show': 'in value',
}
