interface Template {
  model_id: number
  farm_id: number
  name: string
}

/** Keeps a farm's newest template in place of one with the same name: what is published from a template adds no other. */
export const keepTemplate = <Kept extends Template>(templates: Kept[], newest: Kept) => [
  newest,
  ...templates.filter(({ farm_id, name }) => farm_id !== newest.farm_id || name !== newest.name),
]
