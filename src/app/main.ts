import { startApp } from './start'

// In a task of its own: between reading the app and starting it, a slow phone can draw and hear a tap.
setTimeout(() => startApp(document.querySelector('#app')!))
