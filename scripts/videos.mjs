// Makes the short videos of the sandbox: the eye wanders over a landscape and back. Needs ffmpeg.
import { execFileSync } from 'node:child_process'
import { Resvg } from '@resvg/resvg-js'
import { runnerImport } from 'vite'

const { module } = await runnerImport('./sandbox/scene.ts')

const seconds = 8
const wander = (width) => `crop=${width}:ih:(iw-${width})/2*(1-cos(2*PI*t/${seconds})):0`
// A few soft notes, so that there is something to hear.
const note = '330*pow(2\\,mod(floor(t*2)*7\\,12)/12)'
const tune = `aevalsrc=0.12*sin(2*PI*${note}*t)*exp(-5*mod(t\\,0.5))`

function film(name, width, height) {
  const scene = new Resvg(module.drawScene(name, width * 1.6, height)).render().asPng()
  const order = `-y -v error -f image2pipe -loop 1 -framerate 20 -i - -f lavfi -i ${tune} -vf ${wander(width)}
    -pix_fmt yuv420p -c:v libvpx-vp9 -crf 46 -b:v 0 -c:a libopus -b:a 16k -t ${seconds} sandbox/files/videos/${name}.webm`
  execFileSync('ffmpeg', order.split(/\s+/), { input: scene })
}

film('fields', 640, 360)
film('valley', 360, 640)
