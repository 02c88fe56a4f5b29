import { routes } from '@/app/routes'
import { startApp } from '@/app/start'
import Tryout from './Tryout.vue'

// The whole app, with one more page, which opens first.
Object.assign(routes, { tryout: { title: '试一试', component: Tryout } })
if (!location.hash) location.replace('#/tryout')
startApp(document.querySelector('#app')!)
