const calm = process.env.CI ? 4 : 1 // a busy machine may take its time

/** How long tests wait, in milliseconds: a long way may take long, but no single step of it. */
export const patience = { step: 15_000 * calm, test: 60_000 * calm }
