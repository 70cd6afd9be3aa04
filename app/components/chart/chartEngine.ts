import { BarChart, GaugeChart, LineChart, PieChart, RadarChart } from 'echarts/charts'
import { GridComponent, RadarComponent, TooltipComponent } from 'echarts/components'
import { init, use } from 'echarts/core'
import { SVGRenderer } from 'echarts/renderers'

/** The parts of the charting library that the app uses. They are large, so `Chart` only loads them once its screen is shown. */
use([BarChart, GaugeChart, LineChart, PieChart, RadarChart, GridComponent, RadarComponent, TooltipComponent, SVGRenderer])

export { init }
