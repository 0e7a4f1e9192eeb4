/*
 * Asks Vulkan for its cards through a short-lived instance and picks one name by SDL's order of
 * preference. The functions are looked up at run time through the pointer that SDL gives, so
 * nothing links against Vulkan. If there is no pointer or no instance, the list of cards is empty
 * and so is the name.
 */
#include "gs/backends/sdl/card_name.h"

#include "platform/types.h"

#include <SDL3/SDL_vulkan.h>

#include <vector>

#define VK_NO_PROTOTYPES
#include <vulkan/vulkan_core.h>

namespace sdlgpu {

namespace {

class Vulkan {
public:
    Vulkan() : find_(reinterpret_cast<PFN_vkGetInstanceProcAddr>(SDL_Vulkan_GetVkGetInstanceProcAddr()))
    {
        VkInstanceCreateInfo info = {};
        info.sType = VK_STRUCTURE_TYPE_INSTANCE_CREATE_INFO;
        // instance_ is still null here, as Vulkan wants it for looking up vkCreateInstance. After
        // a failure it is set to null again, because the destructor goes by it.
        if (find_ && get<PFN_vkCreateInstance>("vkCreateInstance")(&info, nullptr, &instance_) != VK_SUCCESS)
            instance_ = nullptr;
    }
    ~Vulkan()
    {
        if (instance_)
            get<PFN_vkDestroyInstance>("vkDestroyInstance")(instance_, nullptr);
    }
    // A copy would destroy the same instance a second time.
    Vulkan(const Vulkan &) = delete;

    std::vector<VkPhysicalDeviceProperties> cards() const
    {
        if (!instance_)
            return {};
        const auto list = get<PFN_vkEnumeratePhysicalDevices>("vkEnumeratePhysicalDevices");
        const auto describe = get<PFN_vkGetPhysicalDeviceProperties>("vkGetPhysicalDeviceProperties");
        u32 count = 0;
        // The first call only counts the cards, and the second fills the list made to that size.
        list(instance_, &count, nullptr);
        std::vector<VkPhysicalDevice> devices(count);
        list(instance_, &count, devices.data());
        std::vector<VkPhysicalDeviceProperties> cards(count);
        for (u32 i = 0; i < count; i++)
            describe(devices[i], &cards[i]);
        return cards;
    }

private:
    template <class Function>
    Function get(const char *name) const
    {
        return reinterpret_cast<Function>(find_(instance_, name));
    }

    PFN_vkGetInstanceProcAddr find_;
    VkInstance instance_ = nullptr;
};

} // namespace

std::string Card_Name()
{
    // As SDL chooses: the best kind of card, and the last one of that kind.
    constexpr VkPhysicalDeviceType kWorstFirst[] = {
        VK_PHYSICAL_DEVICE_TYPE_OTHER, VK_PHYSICAL_DEVICE_TYPE_CPU, VK_PHYSICAL_DEVICE_TYPE_VIRTUAL_GPU,
        VK_PHYSICAL_DEVICE_TYPE_INTEGRATED_GPU, VK_PHYSICAL_DEVICE_TYPE_DISCRETE_GPU};
    std::string name;
    // The instance is gone after this statement. The properties are plain values and outlive it.
    const std::vector<VkPhysicalDeviceProperties> cards = Vulkan().cards();
    for (const VkPhysicalDeviceType type : kWorstFirst) {
        for (const VkPhysicalDeviceProperties &card : cards) {
            // Later matches overwrite earlier ones: of an integrated card and discrete cards A and
            // B, in this order, B remains.
            if (card.deviceType == type)
                name = card.deviceName;
        }
    }
    return name;
}

} // namespace sdlgpu
