/** A process with a running fragment server, to be killed: `node server.fixture.js <folder>`. It tells the port. */
import { startEngine } from './engine'

const [folder = ''] = process.argv.slice(2)
const say = console.log
console.log = (text: string, port: number) => {
  if (text === 'Offline content served on port:') say(port)
}
await startEngine({ folder })
