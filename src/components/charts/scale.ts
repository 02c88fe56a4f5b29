import { computed, reactive } from 'vue'

/** Round steps from below the least to above the greatest of some values, 0 included; at least one step. */
export function roundSteps(values: number[], count = 5) {
  const least = Math.min(0, ...values)
  const greatest = Math.max(0, ...values)
  const rough = (greatest - least || 1) / count
  const power = 10 ** Math.floor(Math.log10(rough))
  const step = [1, 2, 2.5, 5, 10].map((one) => one * power).find((one) => one >= rough)!
  const first = Math.floor(least / step)
  const last = Math.max(Math.ceil(greatest / step), first + 1)
  return Array.from({ length: last - first + 1 }, (_, i) => Number(((first + i) * step).toPrecision(12)))
}

/** Where things lie in a chart, in hundredths of the width that is seen; what would cover the values at its side stands `beside` them. */
export function useScale(chart: () => { count: number; inView: number; values: number[] }, beside = false) {
  const height = 76
  const foot = 66
  const steps = computed(() => roundSteps(chart().values))
  const margin = computed(() => (beside ? 1 + 2.5 * Math.max(...steps.value.map((one) => String(one).length)) : 0))
  const step = computed(() => (100 - margin.value) / Math.min(chart().inView, Math.max(1, chart().count)))
  return reactive({
    height,
    steps,
    /** The width of one category, and of all. */
    step,
    width: computed(() => margin.value + step.value * chart().count),
    x: (place: number) => margin.value + (place + 0.5) * step.value,
    y(value: number) {
      const [least, greatest] = [steps.value[0]!, steps.value.at(-1)!]
      return foot - ((value - least) / (greatest - least)) * (foot - 6)
    },
  })
}
export type Scale = ReturnType<typeof useScale>
