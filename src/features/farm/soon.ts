/** An answer that the farm's page can do without: nothing when it keeps people waiting. */
export const soon = <Answer>(asked: Promise<Answer>) =>
  Promise.race([asked, new Promise<undefined>((resolve) => setTimeout(resolve, 4000))])
