import { BarChart, GaugeChart, LineChart, PieChart, RadarChart } from 'echarts/charts'
import { GridComponent, RadarComponent, TooltipComponent } from 'echarts/components'
import { init, use } from 'echarts/core'
import { SVGRenderer } from 'echarts/renderers'

/** The parts of the charting library that are in use. Large: `Chart` fetches it once its screen stands. */
use([BarChart, GaugeChart, LineChart, PieChart, RadarChart, GridComponent, RadarComponent, TooltipComponent, SVGRenderer])

export { init }
