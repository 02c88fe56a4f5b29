// Makes the short videos of the sandbox: the eye wanders over a landscape and back. Needs ffmpeg.
import { execFileSync } from 'node:child_process'
import { Resvg } from '@resvg/resvg-js'
import { runnerImport } from 'vite'

const { module } = await runnerImport('./sandbox/scene.ts')

const seconds = 8
// A few soft notes, so that there is something to hear.
const note = '(330*pow(2\\,(mod(floor(t*2)*7\\,12))/12))'
const tune = `0.12*sin(2*PI*${note}*t)*exp(-5*mod(t\\,0.5))`

function film(name, width, height) {
  const scene = new Resvg(module.drawScene(name, width * 1.6, height)).render().asPng()
  const wander = `crop=${width}:${height}:(iw-${width})/2*(1-cos(2*PI*t/${seconds})):0`
  const video = ['-f', 'image2pipe', '-loop', '1', '-framerate', '20', '-i', '-', '-vf', wander, '-pix_fmt', 'yuv420p']
  const sound = ['-f', 'lavfi', '-i', `aevalsrc=${tune}`]
  const [input, look] = [video.slice(0, 8), video.slice(8)]
  const code = [
    '-c:v',
    'libvpx-vp9',
    '-crf',
    '46',
    '-b:v',
    '0',
    '-c:a',
    'libopus',
    '-b:a',
    '16k',
    '-t',
    String(seconds),
  ]
  execFileSync('ffmpeg', ['-y', '-v', 'error', ...input, ...sound, ...look, ...code, `sandbox/videos/${name}.webm`], {
    input: scene,
  })
}

film('fields', 640, 360)
film('valley', 360, 640)
