// Ends with a sentence where Node.js is too old. What runs first imports it, and anything else later:
// an older one fails at the first import or sign that it doesn't know.
const OLDEST = [20, 19];
const [major, minor] = process.versions.node.split('.').map(Number);
if (major < OLDEST[0] || (major === OLDEST[0] && minor < OLDEST[1])) {
  console.error(
    `This needs Node.js ${OLDEST.join('.')} or later, and runs on ${process.versions.node}.`,
  );
  process.exit(1);
}
