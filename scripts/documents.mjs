// Prints the agreements that the sandbox serves as PDF files. Run it when their text has changed.
import { printAgreements, serveApp } from './printing.mjs'

const server = await serveApp('development')
await printAgreements(server, 'sandbox/files/documents')
await server.close()
