// A Babel plugin: Jest has no import() in CommonJS files.
module.exports = ({ template }) => ({
  visitor: {
    Import({ parentPath: call }) {
      const [source] = call.node.arguments
      call.replaceWith(template.expression.ast`Promise.resolve().then(() => require(${source}))`)
    },
  },
})
